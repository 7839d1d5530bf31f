#!/usr/bin/env python3
"""Loads every layout, figure, sheet, map and text file and names what is missing or misspelt.

  check.py                 everything; a line for each fault, then "N passed, N failed"
  check.py PlayScene ...   only these layouts
"""
import csv
import glob
import json
import os
import plistlib
import re
import sys
from xml.etree import ElementTree

ASSETS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "assets")
LANGUAGES = ("ko", "en", "jp", "cn", "tw")

# What the game looks up in each layout. "A > B C" means that B and C stand somewhere below A; {1-5} counts.
WIDGETS = {
    "IndicatorLayer": "ArmatureNode_1",
    "PopupLayer": "Text_Popup Text_Contents Button_Close_Popup; Button_OK > Text_OK; Button_YES > Text_YES; Button_NO > Text_NO",
    "PopupLayer_Reward": "Text_PopupInfo Button_Close_Popup; Button_OK > Text_Popup; Panel_DiaOnly > Text_RewardCount Icon_dia",
    "TitleScene": "Bg_Title_1 Text_Start Text_Copy Text_Ver Text_Loading",
    "LoadingScene": "Text_Loading LoadingBar",
    "TermsLayer": "Text_Terms Button_Locale; Button_Terms_1 > Text_Title Text_Title2; Button_Terms_2 > Text_Title; Button_Agree > Text_Agree",
    "LoginLayer": "Text_Login Text_Caution Button_Locale; Button_Google > Text_Google; Button_Facebook > Text_Facebook;"
                  "Button_Apple > Text_Apple; Button_Guest > Text_Guest; Button_CS > Text_CS",
    "CharacterScene": "Text_Title Button_Girl Button_Boy BG_Sea; Button_CreatCharacter > Text_Title;"
                      "Panel_CharacterInfo > Text_Info_Girl Text_Info_Girl_{1-3};"
                      "Panel_NickName > Text_Title TextField_NickName; Panel_NickName > Button_Yes > Text_Yes; Panel_NickName > Button_No > Text_No",
    "PropertyLayer": "Button_Chat; UI_DiaCount_bg > Button_DiaPlus Text_CurrentDia; UI_GoldCount_bg > Button_GoldPlus Text_CurrentGold;"
                     "UI_TovelstoneCount_bg > Button_TovelstonePlus Text_CurrentTovelstone;"
                     "UI_DarkstoneCount > Text_CurrentDarkstone; UI_DarkstoneCount > Button_Info > Info_Bg > Text_Info;"
                     "UI_Blueprint > Text_Current; UI_Blueprint > Button_Info > Info_Bg > Text_Info;"
                     "UI_BlessCount > Text_Current; UI_BlessCount > Button_Info > Info_Bg > Text_Info",
    "BuffLayer": "Button_Buff_{1-5} > Text_Buff_1; Bg_BuffInfo_{1-5} > Text_BuffInfo_1",
    "MainScene_New": "ScrollView_Auto; Panel_UI > Button_Start > Text_HeartCount Text_HeartTime Icon_Key;"
                     "Panel_UI > ListView_Menu Btn_NextList_Left Btn_NextList_Right Banner_Bg;"
                     "ListView_Menu > Panel_{Upgrade,Ship,Pet,Treasure,FishBowl,Medal,Shop,Worldboss,Castle,Guild} > Button_{} > Text_{} UI_Noti;"
                     "Panel_UI > Button_{Option,Achivement,Rank,Mail,Quest,MoreMenu,FreeDia} > UI_Noti;"
                     "Button_ADS > Text_ADS; Button_DiverMode > Text_DiverMode; Button_Banner > Text_Banner Text_BannerTime;"
                     "MoreMenu > Button_{LoginReward,Sns,Community,GooglePlay,Story} > UI_Noti;"
                     "Panel_Fish > Icon_Fish_{1-7} Text_FishCount_{1-7}; Bg_RemainFish > Text_Title Text_FishCount Text_FishCount_0",
    "AutoFishingLayer": "Panel_BG > Panel_Cloud Panel_Cloud_1 Panel_Dock",
    "GameStartLayer": "Panel_Result > Text_Stage Text_StageMode Text_Hint Text_GetFish Text_GetItem Text_Daily Text_Count Start_Bossmode Button_Close;"
                      "ListView_Fish > Panel_1 > Icon Icon_Boss; ListView_Item > Panel_1 > Icon;"
                      "Panel_Result > Btn_NextList_{Fish,Item}_Left Btn_NextList_{Fish,Item}_Right;"
                      "Button_OK > Text_Count Start_Heart Start_Dia; Button_Sweep > Text_Sweep Text_Count Sweep_Ticket; Button_Sweep > Sweep_Heart > Text_Count_0",
    "GameResult": "Panel_Result > Text_Result Text_Score Text_BonusScore Text_Get{Dia,Gold} Text_Bonus{Dia,Gold} Get_Bonus_{Dia,Gold};"
                  "Button_OK > Text_OK; Button_Sweep > Text_Sweep Text_Count Sweep_Ticket; Button_Sweep > Sweep_Heart > Text_Count_0;"
                  "ListView_Item > Panel_1 > Icon Text_Count; Panel_Result > Btn_NextList_Item_Left Btn_NextList_Item_Right",
    "MapScene": "ScrollView_Map Text_Timer; Panel_UI > Button_ExitMap Button_ScaleMap Text_MapName; Button_Start > Text_HeartCount Text_HeartTime;"
                "Button_DirectMove > Text_DirectMove Text_MovingCost; Button_Land > Text_LandChoice",
    "LandMapScene": "ScrollView_LandMap > Button_Land_{1-17} > LoadingBar_Clear Text_ClearPercent Text_LandNum Icon_World_boss Text_Treasure Img_Treasure;"
                    "Panel_UI > Text_SelectLand Button_ExitMap Button_SlideLeft Button_SlideRight; Button_Worldboss > Text_Worldboss; Button_Castle > Text_Castle",
    "LandClear": "Panel_back Panel_bg Button_Next Text_Comment ArmatureNode_Lavi ArmatureNode_Landclear; List_{1-3} > Text_Content",
    "PlayScene": "Panel_BG Text_Tuto; Panel_UI > LoadingBar_HP Text_HP HP_Bg HP_Icon GaugeEffect Text_Timer Text_Score Text_GetGold Text_GetDia Button_Option;"
                 "Panel_UI > Bossicon Icon_fish Boss_charge Bg_Bossgauge Text_FishCount LoadingBar_Bossgauge; Combo > Bmf_Combo;"
                 "Boss_come_{Left,Right} > Text_Distance; Btn_Skill > LoadingBar_SkillCool Text_SkillCool Text_SkillCount;"
                 "Btn_Skill_Pet > LoadingBar_SkillCool Text_SkillCool Text_SkillCount;"
                 "Panel_Pause > Button_Continue > Text_Continue; Panel_Pause > Button_Exit > Text_Exit;"
                 "Panel_AutoGo > Text_AutoGo Text_Cancel Button_Info; Panel_AutoGo_Info > Text_Info;"
                 "Panel_Result > Text_Result Text_Score Text_BonusScore Text_Get{Dia,Gold} Text_Bonus{Dia,Gold} Get_Bonus_{Dia,Gold};"
                 "Panel_Result > Button_OK > Text_OK; Button_Restart > Text_Restart Text_Restart_Need Icon_Heart Icon_Dia;"
                 "ListView_Item > Panel_1 > Icon Text_Count; Panel_Result > Btn_NextList_Item_Left Btn_NextList_Item_Right",
    "BossBattleLayer": "Panel_BossUI > LoadingBar_BossHP LoadingBar_SwingTime Text_BossHP;"
                       "Panel_BossBattle_Swing > Image_Reel Text_Swing UI_MissionSpeach; Panel_BossBattle_Tap > finger light Button_Tap Text_Tap",
    "UpgradeLayer": "Panel_back; Panel_BagicBG > Button_Close_Upgrade Text_OptionInfo Text_Upgrade;"
                    "Tab_{Pole,Hair,Costume,Vehicle,Bait,Wing} > Text_{}Tab Text_{}Tab_Off; Tab_{Pole,Costume,Vehicle,Bait,Wing} > UI_Noti;"
                    "Panel_Pole_1 > Text_Character_{Name,Option,goal}_1 Pole_1 bg_goal_1; Panel_Hair_1 > Icon_1 head_1;"
                    "Panel_Costume_1 > Icon_1 HandDown_1 head_1; Panel_Bait_1 > Icon_1;"
                    "ListView_{Hair,Costume,Bait} > Panel_{}_1 > Text_Name_1 Text_Option_1 Text_goal_1 bg_goal_1;"
                    "ListView_{Pole,Hair,Costume,Bait} > Panel_{}_1 > Button_Buy_1_gold > Text_cost_1_gold;"
                    "ListView_{Pole,Hair,Costume,Bait} > Panel_{}_1 > Button_Select_1 > Text_select_0 Text_select_1;"
                    "Panel_UpgradeBG > ArmatureNode_Character Text_Upgrade_NickName Text_Upgrade_LV Button_Info Text_Upgrade_{HP,ATK,Score,Gold,Recovery,Luck} Text_Upgrade_{HP,ATK,Score,Gold,Recovery,Luck}_Total;"
                    "Button_LevelUp > Text_Upgrade_cost; Panel_Info > Text_Info",
    "UpgradeLayer_Vehicle": "Panel_Vehicle > ListView_Vehicle > Panel_Vehicle_{1-18} > Text_Name_1 Text_goal_1 bg_goal_1 Text_cost_1_gold Text_select_0 Text_select_1",
    "UpgradeLayer_Wing": "Panel_Wing > ListView_Wing > Panel_Wing_{1-15} > Text_Name_1 Text_Option_1 Text_goal_1 bg_goal_1 Text_cost_1_gold Text_select_0 Text_select_1",
    "OptionLayer": "Panel_back Button_Close Button_{MoreGames,EffectSound,BGM,Vibrate,Chat}; Button_Push > Text_Push_More; Button_Locale > Text_Locale_More;"
                   "Button_CS > Text_CS; Button_Coupon > Text_Coupon; Button_CopyID > Text_CurrentGameID; Button_Login_FB > Text_FB; Button_Login_GG > Text_GG;"
                   "Button_Login_Apple > Text_Apple; Text_{Option,EffectSound,Push,BGM,Chat,Vibrate,Locale,Login,GameID,VerID,CurrentGameID,CurrentVerID}",
    "PushLayer": "Text_Title Button_1 Text_1 Button_{3-6} Text_{3-6}; Button_Ok > Text_Ok",
    "LocaleLayer": "Text_Title Panel_back Button_{1-5} Text_{1-5}; Button_Ok > Text_Ok",
    "TestLayer": "Button_Close Button_{1-14} Button_open_{1-15} Button_close_{1-15} Button_{reset,name,message,item}",
    "StoryLayer": "Panel_LayerBack ArmatureNode_Left ArmatureNode_Right Text_Name_Left Text_Name_Right Ui_Story_Bg Text_Script Btn_Story_Next Btn_Story_End Button_Touch Button_Skip",
    "TutorialLayer": "Panel_LayerBack ArmatureNode_Finger Button_Touch",
    "SummonBoxLayer": "Panel_SummonBox_Resault > SummonItem10_{1-10} SummonItem1 Sprite_Bonus Bg_Gacha Text_Resault;"
                      "Button_MoreSummon > Text_More Text_Cost Text_Cost_0; Button_Ok > Text_Ok",
}
# What a name says about a widget's type.
TYPES = (("TextField_", "field"), ("Text_", "text"), ("Button_", "button"), ("LoadingBar", "bar"), ("ListView_", "list"),
         ("ScrollView_", "scroll"), ("ArmatureNode", "armature"), ("Panel_", "panel"))
MEMBERS = set("type name tag pos size anchor scale rotation opacity color z visible flipX touch enabled children fill fillOpacity picture clip normal "
              "pressed disabled text font outline shadow align valign area shrink percent from direction gap inner bounce scrollBar placeholder limit "
              "armature animation loop".split())
# What the game plays, by the names of figures.
ANIMATIONS = {
    r"(Normal|Rare|Boss)_\d+|Trash_\w+": "Animation_Move Animation_Catch",
    r"Item_(Fever|HPpotion|AddTime)": "Animation1 Animation_Catch Animation_Idle Animation_Get",
    r"Special_(Villain|Goldbat|Robot)": "Animation_Move Animation_Catch Animation_Attack",
    r"Special_(Octopus|Squid)": "Animation_Move Animation_Catch Animation_Basic",
    r"Ani_Player_Cat": "Animation_Idle Animation_Move Animation_Fishing Animation_Idle_A Animation_Move_A Animation_Fishing_A",
    r"Ani_Pet_(Tovel|LoveDragon|Monkey|Slime).*": "Animation_Move Animation_Skill",
    r"Ani_TextEffect": "Animation_ReadyGo Animation_Clear Animation_GameOver Animation_TimeOver Animation_BossWarning Animation_Warning Animation_Fever",
    r"Ani_Effect_Emoticon": "Animation_Heart Animation_Warning Animation_Cry Animation_Sweat Animation_Sad Animation_Nice",
    r"Live2d_\w+|Prince_main|Princess_main": "ani_basic ani_smile ani_angry ani_serious",
    r"Effect_fishing": "fishing_normal fishing_combo fishing_bad",
}
LANDS = range(18)
MAP_LAYERS = ("Start", "Point", "Water")  # no boss lives in the practice cove, land 0
FORMAT = re.compile(r"%(?:%|[-+0#]*\d*(?:\.\d+)?(?:ll?)?[dsf])")

faults, passed = [], 0


def check(what, found):
    """One test: what was looked at, and its faults."""
    global passed
    if found:
        faults.append(what)
        print(f"{what}:")
        for fault in found:
            print(f"  {fault}")
    else:
        passed += 1


def path_of(name, language="en"):
    for folder in (f"locale/{language}", "res", "."):
        path = os.path.join(ASSETS, folder, name)
        if os.path.exists(path):
            return path
    return None


def sheet(name):
    """The frames of a sheet and their sizes in points."""
    path = path_of(name)
    if not path:
        return {}
    with open(path, "rb") as file:
        content = plistlib.load(file)
    scale = float(content.get("metadata", {}).get("scale", 1))
    return {frame: tuple(round(float(v) / scale) for v in re.findall(r"[\d.]+", data["sourceSize"])) for frame, data in content.get("frames", {}).items()}


# --- layouts ------------------------------------------------------------------------------------
def nodes(node):
    yield node
    for child in node.get("children", []):
        yield from nodes(child)


def spread(pattern):
    """Panel_{1-3} > Text_{}: one list of steps for each value; {} repeats the value of the step before."""
    many = re.search(r"{([^}]+)}", pattern)
    if not many:
        return [pattern]
    span = re.fullmatch(r"(\d+)-(\d+)", many[1])
    values = [str(v) for v in range(int(span[1]), int(span[2]) + 1)] if span else many[1].split(",")
    return [p for v in values for p in spread(pattern.replace(many[0], v, 1).replace("{}", v))]


def missing_widgets(root, wanted):
    for rule in wanted.split(";"):
        *above, last = rule.split(">")
        for name in last.split():
            for steps in spread(" > ".join([a.strip() for a in above] + [name])):
                places = [root]
                for step in steps.split(" > "):
                    places = [n for p in places for n in nodes(p) if n is not p and n.get("name") == step]
                if not places:
                    yield f"no {steps}"
                for n in places:
                    kind = next((t for start, t in TYPES if step.startswith(start)), None)
                    if kind and n["type"] != kind and (kind, n["type"]) != ("armature", "panel"):
                        yield f"{steps} is a {n['type']}, not a {kind}"


def faults_of_layout(name, texts):
    try:
        with open(path_of(f"Csb/{name}.csb")) as file:
            layout = json.load(file)
    except (TypeError, OSError):
        return ["the file is missing"]
    except ValueError as error:
        return [str(error)]
    found, frames = [], set()
    for one in layout["sheets"]:
        found += [] if path_of(one) else [f"no sheet {one}"]
        frames |= set(sheet(one))
    for node in nodes(layout["root"]):
        who = node.get("name") or node["type"]
        found += [f"{who}: unknown member {m}" for m in node if m not in MEMBERS]
        found += [f"{who}: no picture {node[m]}" for m in ("picture", "normal", "pressed", "disabled") if m in node and node[m] not in frames and not path_of(node[m])]
        if "font" in node and node["font"] not in ("ui", "title") and not path_of(node["font"]):
            found.append(f"{who}: no font {node['font']}")
        if node.get("armature") and not (path_of(f"Ani/{node['armature']}.ExportJson") or path_of(f"AniFish/{node['armature']}.ExportJson")):
            found.append(f"{who}: no armature {node['armature']}")
        text = node.get("text", "")
        if re.fullmatch(r"[TP]_\w+", text) and text not in texts:
            found.append(f"{who}: no text {text}")
    return found + list(missing_widgets(layout["root"], WIDGETS.get(name, "")))


# --- texts ----------------------------------------------------------------------------------------
def texts_of(language, name):
    def once(pairs):
        keys = [k for k, _ in pairs]
        twice = {k for k in keys if keys.count(k) > 1}
        if twice:
            raise ValueError(f"twice: {', '.join(sorted(twice))}")
        return dict(pairs)
    try:
        with open(os.path.join(ASSETS, "locale", language, name), encoding="utf-8") as file:
            return json.load(file, object_pairs_hook=once), []
    except (OSError, ValueError) as error:
        return {}, [str(error)]


def faults_of_texts(name):
    """Every language has the same keys, and the same conversions in each text."""
    all_texts = {language: texts_of(language, name) for language in LANGUAGES}
    model = all_texts["en"][0]
    for language, (texts, found) in all_texts.items():
        found = list(found)
        found += [f"no text for {k}" for k in model if k not in texts] + [f"{k} is not in the English texts" for k in texts if k not in model]
        for key, text in texts.items():
            if not isinstance(text, str) or not text.strip():
                found.append(f"{key} is empty")
            elif "%" in FORMAT.sub("", text) and FORMAT.search(text):
                found.append(f"{key}: a % that is no conversion: {text}")
            elif [f for f in FORMAT.findall(text) if f != "%%"] != [f for f in FORMAT.findall(model.get(key, text)) if f != "%%"]:
                found.append(f"{key}: other conversions than in English: {text}")
        check(f"{language}/{name}", found)
    return model


def faults_of_words(language):
    path = os.path.join(ASSETS, "locale", language, "Data", "cuss.csv")
    if not os.path.exists(path):
        return ["the file is missing"]
    with open(path, encoding="utf-8", newline="") as file:
        return ["a line without a word"] if any(not row or not row[0].strip() for row in csv.reader(file)) else []


# --- figures and maps --------------------------------------------------------------------------------
def faults_of_figure(path):
    with open(path, encoding="utf-8") as file:
        figure = json.load(file)
    name = os.path.splitext(os.path.basename(path))[0]
    sheets = figure.get("sheets") or [os.path.relpath(os.path.splitext(path)[0] + ".atlas", os.path.join(ASSETS, "res"))]
    found = [f"no sheet {one}" for one in sheets if not path_of(one)]
    frames = {frame for one in sheets for frame in sheet(one)}
    pictures = [p for slot in figure["slots"] for p in slot.get("pictures", [])]
    pictures += [p for skin in figure.get("skins", {}).values() for shown in skin.values() for p in shown]
    found += [f"no picture {p}" for p in sorted(set(pictures)) if p and p not in frames]
    for names, wanted in ANIMATIONS.items():
        if re.fullmatch(names, name):
            found += [f"no animation {one}" for one in wanted.split() if one not in figure["animations"]]
    return found


def faults_of_map(land):
    path = path_of(f"TileMap/Map_{land}.tmx")
    if not path:
        return ["the file is missing"]
    root = ElementTree.parse(path).getroot()
    layers = {layer.get("name") for layer in root.iter("layer")}
    found = [f"no layer {name}" for name in MAP_LAYERS if name not in layers and (land or name != "Point")]
    for tileset in root.iter("tileset"):
        source = os.path.join(os.path.dirname(path), tileset.get("source"))
        if not os.path.exists(source):
            found.append(f"no tileset {tileset.get('source')}")
            continue
        for image in ElementTree.parse(source).getroot().iter("image"):
            if not os.path.exists(os.path.join(os.path.dirname(source), image.get("source"))):
                found.append(f"no picture {image.get('source')}")
    return found


def main(names):
    texts = faults_of_texts("strings.json")
    if not names:
        faults_of_texts("speech.json")
        for language in LANGUAGES:
            check(f"{language}/Data/cuss.csv", faults_of_words(language))
    files = {os.path.basename(f)[:-4] for f in glob.glob(os.path.join(ASSETS, "res", "Csb", "*.csb"))}
    for name in names or sorted(files | set(WIDGETS)):
        check(f"Csb/{name}.csb", faults_of_layout(name, texts))
    if not names:
        for path in sorted(glob.glob(os.path.join(ASSETS, "res", "Ani*", "*.*son"))):
            check(os.path.relpath(path, ASSETS), faults_of_figure(path))
        for land in LANDS:
            check(f"TileMap/Map_{land}.tmx", faults_of_map(land))
        homes = {}
        for path in sorted(glob.glob(os.path.join(ASSETS, "res", "**", "*.plist"), recursive=True)):
            for frame, size in sheet(os.path.relpath(path, os.path.join(ASSETS, "res"))).items():
                homes.setdefault(frame, {}).setdefault(size, os.path.relpath(path, ASSETS))
        check("one name for two pictures", [f"{f}: {', '.join(p.values())}" for f, p in homes.items() if len(p) > 1])
    print(f"{passed} passed, {len(faults)} failed")
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1:]))
