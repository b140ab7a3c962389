#include "Framework/QPGameplayEvents.h"

#define DEFINE_TAG(Name, Tag) const FNativeGameplayTag Name(NAME_None, TEXT("Varnholt"), TEXT(Tag), FString())

namespace QPGameplayEvents
{
	DEFINE_TAG(ConveyorBeltPlaced, "Stats.Gameplay.ConveyorBeltPlaced");
	DEFINE_TAG(FoundationPlaced, "Stats.Gameplay.FoundationPlaced");
	DEFINE_TAG(PipelinePlaced, "Stats.Gameplay.PipelinePlaced");
	DEFINE_TAG(RailroadPlaced, "Stats.Gameplay.RailroadPlaced");
	DEFINE_TAG(PlacedPortableMiner, "Stats.Gameplay.PlacedPortableMiner");
	DEFINE_TAG(SurvivedOn1HPAfterFall, "Stats.Gameplay.SurvivedOn1HPAfterFall");
	DEFINE_TAG(FloorIsLava, "Stats.Gameplay.FloorIsLava");
	DEFINE_TAG(FuseSuccessfullyReset, "Stats.Gameplay.FuseSuccessfullyReset");
	DEFINE_TAG(HardDriveCollected, "Stats.Gameplay.HardDriveCollected");
	DEFINE_TAG(TopOfTheWorldEntered, "Stats.Gameplay.TopOfTheWorldEntered");
	DEFINE_TAG(FoliageInstancesRemoved, "Stats.Gameplay.FoliageInstancesRemoved");
	DEFINE_TAG(AlternativeRecipeUnlocked, "Stats.Gameplay.AlternativeRecipeUnlocked");
	DEFINE_TAG(SpeedTargetReachedForAchievement, "Stats.Gameplay.SpeedTargetReachedForAchievement");
	DEFINE_TAG(FinishedResearchTree, "Stats.Gameplay.FinishedResearchTree");
	DEFINE_TAG(FinishedAllResearchTrees, "Stats.Gameplay.FinishedAllResearchTrees");
	DEFINE_TAG(PickedUpBoomboxTape, "Stats.Gameplay.PickedUpBoomboxTape");
	DEFINE_TAG(OnBoardingCompleted, "Stats.Gameplay.OnBoardingCompleted");
	DEFINE_TAG(CreatureKnockedOverByVehicle, "Stats.Gameplay.CreatureKnockedOverByVehicle");
	DEFINE_TAG(PlayerKnockedOverByVehicle, "Stats.Gameplay.PlayerKnockedOverByVehicle");
}

namespace QPSessionAttributes
{
	DEFINE_TAG(SaveSessionName, "Session.CustomAttribute.SaveSessionName");
	DEFINE_TAG(BuildVersion, "Session.CustomAttribute.BuildVersion");
	DEFINE_TAG(IsCreativeModeEnabled, "Session.CustomAttribute.IsCreativeModeEnabled");
	DEFINE_TAG(PlayDuration, "Session.CustomAttribute.PlayDuration");
	DEFINE_TAG(LastDurationUpdateTimestamp, "Session.CustomAttribute.LastDurationUpdateTimestamp");
	DEFINE_TAG(SessionState, "Session.CustomAttribute.SessionState");
	DEFINE_TAG(NumSessionMembers, "Session.CustomAttribute.NumSessionMembers");
	DEFINE_TAG(CurrentGamePhase, "Session.CustomAttribute.CurrentGamePhase");
	DEFINE_TAG(ActiveSchematic, "Session.CustomAttribute.ActiveSchematic");
}

/** Only used by Blueprints. */
static DEFINE_TAG(LoggedInToSecondaryBackend, "Online.User.LoggedInToSecondaryBackend");
