#pragma once

// Who is drawn above whom in the fight with the kraken.
namespace game::FightZ {
constexpr int Dusk = 1, Clouds = 2, Boss = 3, Angler = 5, SideArm = 6, Sea = 7, Target = 8, Bomb = 10,
              Drops = 11, Line = 12, Skill = 13, Caption = 14, Hud = 15, Story = 18, Popup = 19;
}
