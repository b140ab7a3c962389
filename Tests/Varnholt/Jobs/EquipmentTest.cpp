// What players carry the things in Content/Equipment for

#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Equipment/QPEquipment.h"
#include "Materials/MaterialInterface.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		// A burner without other consumers produces nothing before the pack is connected.
		{"FloatPackFliesAtABurner", {{"Power/Build_WoodBurner", {10, -5}}, {"Power/Build_LowPole", {10, 5}}},
			{{"Items/Desc_DryWood", 10}, {"Equipment/Desc_FloatPack", 1}},
			{{"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt Low Pole"}, {"Click"}, {"Q"}, {"WalkTo Wood Burner"},
				{"E"}, {"Put Dry Wood"}, {"Close"}, {"Tab"}, {"Put on Float Pack", "Float Pack: has power"}}},
		{"RocketPackBurnsWhatItsPlayerChooses", {},
			{{"Equipment/Desc_RocketPack", 1}, {"Items/Desc_Coal", 5}, {"Items/Desc_DryWood", 5}},
			{{"Tab"}, {"Put on Rocket Pack", "Coal in reserve"}, {"Rocket Pack burns Dry Wood", "Dry Wood in reserve"}}},
		{"RifleReplacesTheBuildGun", {}, {{"Equipment/Desc_Rifle", 1}, {"Equipment/Ammo_Round", 5}},
			{{"N Small Smelter", "Builds Small Smelter"}, {"Tab"}, {"Hold Rifle", "Rifle: Round 0 of 5"}, {"Close"},
				{"Click", "Rifle: Round 5 of 5"}}},
		{"RifleTakesTheAmmunitionThatItsPlayerChooses", {},
			{{"Equipment/Desc_Rifle", 1}, {"Equipment/Ammo_Round", 10}, {"Equipment/Ammo_Dart", 10}},
			{{"Tab"}, {"Hold Rifle"}, {"Close"}, {"Hold R 0.8", "Rifle: Dart 5 of 5"}, {"Hold R 0.8", "Rifle: Round 5 of 5"}}},
		{"HandDrillComesBackWithItsOre", {{"World/Node_Iron", {6, 0}}}, {{"Equipment/Desc_DrillCase", 1}},
			{{"Tab"}, {"Hold Drill Case"}, {"Close"}, {"LookAt Iron Ore", "the drill can be placed here"}, {"Click"}, {"Wait 10"},
				{"LookAt Hand Drill"}, {"E", "[Pick up drill]"}, {"Pick up drill"}, {"Tab", "Iron Ore"},
				{"Wait 0", "1 Drill Case"}}},
		{"ThingScannerSearchesWhatItsPlayerChooses", {}, {{"Equipment/Desc_ThingScanner", 1}},
			{{"Tab"}, {"Hold Thing Scanner"}, {"Close"}, {"Right Mouse Button + 2", "searches for Red Berry: none nearby"},
				{"Right Mouse Button + 1", "searches for Capsules"}}},
		{"WireGliderTellsWhereItCanHold", {{"Power/Build_HighPole", {4, -10}}, {"Power/Build_HighPole", {4, 10}}},
			{{"Equipment/Desc_WireGlider", 1}},
			{{"N Power Line"}, {"LookAt High Pole 1"}, {"Click"}, {"LookAt High Pole 2"}, {"Click"}, {"Q"}, {"Tab"},
				{"Hold Wire Glider"}, {"Close"}, {"Turn 0 0", "look up at a power line near you"},
				{"LookAt Power Line", "you can glide along the wire ahead"}}},
		{"GrappleTellsHowToLetGo", {{"Building/Build_HallWall", {30, 0}, 90}},
			{{"Equipment/Desc_Grapple", 1}, {"Items/Desc_IronScrew", 2}},
			{{"Tab"}, {"Hold Grapple", "Grapple: 2 Iron Screw"}, {"Close"}, {"LookAt Wall"},
				{"Click", "Grapple: pulls you to its hook. Right Mouse Button lets go"},
				{"Right Mouse Button", "Grapple: 2 Iron Screw"}}},
		{"ChainsawCutsAsManyAsItsPlayerChooses", {}, {{"Equipment/Desc_Chainsaw", 1}},
			{{"Tab"}, {"Hold Chainsaw"}, {"Close"}, {"R", "cuts all trees around"}, {"R", "cuts one tree at a time"}}},
	};

	class Equipment : public FJobsTest
	{
	};

	class Lockers : public FTypingPlayersTest
	{
	protected:
		/** Returns true as soon as this player sees Ann's rifle with a skin and a trinket. */
		bool SeesLooks(const FNetMachine& viewer)
		{
			return Bench.StepUntil(
				[&]
				{
					const AQPCharacterPlayer* const body = Bench.FindCopy(viewer, FindBodyOnServer(Bench, Ann));
					const AQPEquipment* const rifle = body ? body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) : nullptr;
					return rifle && Describe(*rifle) == TEXT("Mat_DarkSteel Mesh_TrinketFeather");
				});
		}

	private:
		/** Returns the material of the weapon and the mesh of its trinket. */
		static FString Describe(const AQPEquipment& weapon)
		{
			const auto* const gun = weapon.FindComponentByClass<USkeletalMeshComponent>();
			const auto* const trinket = weapon.FindComponentByClass<UStaticMeshComponent>();
			return GetNameSafe(gun ? gun->GetMaterial(0) : nullptr) + TEXT(" ") +
				   GetNameSafe(trinket ? trinket->GetStaticMesh() : nullptr);
		}
	};
}

TEST_P(Equipment, DoesItsJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Equipment, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(Lockers, ChosenWeaponSkinsAreShownToAllPlayers)
{
	Build("Building/Build_BaseLocker", {6, 0});
	Give("Equipment/Desc_Rifle", 1);
	const FNetMachine& ben = Join(TEXT("Ben"));
	Play({{"Tab"}, {"Hold Rifle"}, {"Close"}, {"WalkTo Locker"}, {"E"}, {"Trinket Feather"}, {"Skin of Rifle Dark steel"}});
	EXPECT_TRUE(SeesLooks(ben));
	EXPECT_TRUE(SeesLooks(Join(TEXT("Cid")))) << "joined later";
	SaveAndLoad();
	EXPECT_TRUE(SeesLooks(Ann));
	EXPECT_TRUE(SeesLooks(ben));
}
