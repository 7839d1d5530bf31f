<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Waves" tilewidth="120" tileheight="120" spacing="8" margin="4" tilecount="8" columns="8" tilerendersize="grid">
 <image source="Waves.png" width="1024" height="128"/>
</tileset>
