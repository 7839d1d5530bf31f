<?xml version="1.0" encoding="UTF-8"?>
<tileset version="1.10" name="Marks" tilewidth="80" tileheight="80" spacing="8" margin="4" tilecount="11" columns="4" tilerendersize="grid">
 <image source="Marks.png" width="352" height="264"/>
 <tile id="2"><properties><property name="Boss" type="int" value="1"/></properties></tile>
 <tile id="3"><properties><property name="Portal" type="int" value="1"/></properties></tile>
 <tile id="4"><properties><property name="Portal" type="int" value="2"/></properties></tile>
 <tile id="5"><properties><property name="Portal" type="int" value="3"/></properties></tile>
 <tile id="6"><properties><property name="Portal" type="int" value="4"/></properties></tile>
 <tile id="7"><properties><property name="Portal" type="int" value="5"/></properties></tile>
 <tile id="8"><properties><property name="Portal" type="int" value="6"/></properties></tile>
 <tile id="9"><properties><property name="Portal" type="int" value="7"/></properties></tile>
 <tile id="10"><properties><property name="Portal" type="int" value="8"/></properties></tile>
</tileset>
