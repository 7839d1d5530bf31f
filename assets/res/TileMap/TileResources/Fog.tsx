<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Fog" tilewidth="174" tileheight="174" spacing="8" margin="4" tilecount="4" columns="4">
 <tileoffset x="-18" y="18"/>
 <image source="Fog.png" width="728" height="182"/>
</tileset>
