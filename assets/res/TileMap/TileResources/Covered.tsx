<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Covered" tilewidth="3" tileheight="3" spacing="8" margin="4" tilecount="1" columns="12">
 <image source="Covered.png" width="132" height="11"/>
</tileset>
