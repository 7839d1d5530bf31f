<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Fog" tilewidth="276" tileheight="276" spacing="8" margin="4" tilecount="8" columns="4">
 <tileoffset x="-52" y="52"/>
 <image source="Fog.png" width="1136" height="568"/>
</tileset>
