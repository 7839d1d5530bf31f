<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Stands" tilewidth="240" tileheight="240" spacing="8" margin="4" tilecount="30" columns="6">
 <tileoffset x="-40" y="0"/>
 <image source="Stands.png" width="1488" height="1240"/>
</tileset>
