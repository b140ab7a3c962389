// What players use the buildings in Content/Lights for

#include "TypingPlayers.h"

namespace
{
	class Lights : public FTypingPlayersTest
	{
	};
}

TEST_F(Lights, KeepTheSettingsOfTheirPanelAfterLoading)
{
	Build("Power/Build_WoodBurner", {6, -6});
	Build("Lights/Build_LightPanel", {6, 0});
	Build("Lights/Build_Floodlight", {10, 6});
	Give("Items/Desc_DryWood", 20);
	Play({{"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt Light Panel", "the power side of Light Panel"}, {"Click"},
		{"Turn 2", "Look at the other side of the building, which is free"}, {"Q"}, {"WalkTo Floodlight"}, {"N Power Line"},
		{"LookAt Floodlight"}, {"Click"}, {"LookAt Light Panel", "the lamp side of Light Panel"}, {"Click"}, {"Q"},
		{"WalkTo Wood Burner"}, {"E"}, {"Put Dry Wood"}, {"Close"}, {"WalkTo Light Panel"}, {"E"}, {"Set brightness 30"},
		{"Shine in color 2"}, {"Shine at night"}, {"Turn lamps off", "Turn lamps on"}, {"Close"}});
	SaveAndLoad();
	Play({{"WalkTo Floodlight"}, {"E", "\"30\""}, {"Turn on", "it shines only at night"}, {"Shine always", "\"color 2"},
		{"Shine at night", "it shines only at night"}});
}

TEST_F(Lights, CanBeUsedFromBelow)
{
	AActor* const lamp = Build("Lights/Build_CeilingLamp", {10, 0});
	lamp->SetActorLocation(lamp->GetActorLocation() + FVector(0, 0, 400));
	Play({{"WalkTo Ceiling Lamp", "Press E to use Ceiling Lamp"}});
}
