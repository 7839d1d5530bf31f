<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Ground_Marsh" tilewidth="120" tileheight="120" spacing="8" margin="4" tilecount="65" columns="12" tilerendersize="grid">
 <image source="Ground_Marsh.png" width="1536" height="768"/>
</tileset>
