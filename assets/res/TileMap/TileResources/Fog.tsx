<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Fog" tilewidth="330" tileheight="330" spacing="8" margin="4" tilecount="8" columns="4">
 <tileoffset x="-70" y="70"/>
 <image source="Fog.png" width="1352" height="676"/>
</tileset>
