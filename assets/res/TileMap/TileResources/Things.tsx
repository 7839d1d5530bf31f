<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Things" tilewidth="120" tileheight="120" spacing="8" margin="4" tilecount="6" columns="4" tilerendersize="grid">
 <image source="Things.png" width="512" height="256"/>
</tileset>
