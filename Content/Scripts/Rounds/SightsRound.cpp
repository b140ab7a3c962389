// Round of a simulated player (SampleRound.h) for the sights around the camp: a capsule with cargo, another capsule that needs power, and a
// radar tower that detects both.

#include "Character/QPCharacterPlayer.h"
#include "Environment/QPBuildableRadarTower.h"
#include "Environment/QPDropPod.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPPowerConnectionComponent.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	class FSightsRound : public FSampleRound
	{
	public:
		explicit FSightsRound(AQPPlayerController* player);

	private:
		/** Returns the nearest capsule with this price, even if it has already been looted. */
		AQPDropPod* FindCapsule(EQPDropPodUnlockCostType price) const;
		void PlanLooting(EQPDropPodUnlockCostType price);
		/** Adds a step that connects the building returned by `find` to the nearest power pole. */
		void PlanPowering(TFunction<AActor*()> find);
	};

	const TSampleRoundCommand<FSightsRound> PlaySights(TEXT("PlaySightsRound"),
		TEXT("Lets your character open the capsules and visit the radar mast. For any number of players."));
}

FSightsRound::FSightsRound(AQPPlayerController* player) : FSampleRound(player)
{
	PlanLooting(EQPDropPodUnlockCostType::None);
	Steps.Add({TEXT("picks up cargo"),
		[this]
		{
			AActor* const cargo =
				FindNearest<AQPItemPickup_Spawnable>([](const AQPItemPickup* pickup) { return !pickup->IsPickedUp(); });
			const bool isFar = !cargo || FVector::Dist2D(cargo->GetActorLocation(), GetBody()->GetActorLocation()) > 1000;
			Use(isFar ? nullptr : cargo);
			return isFar;
		},
		[this] { return FString::Printf(TEXT("picks up cargo: %s"), *List(GetPockets())); }});
	PlanPowering([this]() -> AActor* { return FindCapsule(EQPDropPodUnlockCostType::Power); });
	PlanLooting(EQPDropPodUnlockCostType::Power);
	PlanPowering([this] { return FindNearest<AQPBuildableRadarTower>(); });
	Steps.Add({TEXT("asks the radar mast what there is"), [this]
		{
			auto* const mast = FindNearest<AQPBuildableRadarTower>();
			return mast && OpenWindow(mast) && mast->FindRadarTowerRepresentation() && mast->IsProducing();
		}});
}

AQPDropPod* FSightsRound::FindCapsule(EQPDropPodUnlockCostType price) const
{
	return FindNearest<AQPDropPod>([price](const AQPDropPod* capsule) { return capsule->GetUnlockCost().CostType == price; });
}

void FSightsRound::PlanLooting(EQPDropPodUnlockCostType price)
{
	Steps.Add({TEXT("empties a capsule"),
		[this, price]
		{
			AQPDropPod* const capsule = FindCapsule(price);
			if (!capsule || capsule->HasBeenLooted())
			{
				return capsule && CloseWindow();
			}
			if (!Open(capsule))
			{
				return false;
			}
			if (!capsule->HasBeenOpened())
			{
				Click(TEXT("Open capsule"));
			}
			else
			{
				ClickForAll(capsule->GetLootInventory(), TEXT("Take"));
			}
			return false;
		},
		[this]
		{
			return FString::Printf(TEXT("leaves an empty capsule, and has %d disks"),
				Count(GetPockets(), LoadSample<UQPItemDescriptor>(TEXT("Progression/Desc_DataDisk"))));
		}});
}

void FSightsRound::PlanPowering(TFunction<AActor*()> find)
{
	Steps.Add({TEXT("leads a power line there"),
		[this, find]
		{
			const AActor* const thing = find();
			const UQPPowerConnectionComponent* const port =
				thing ? thing->FindComponentByClass<UQPPowerConnectionComponent>() : nullptr;
			if (port && !port->IsConnected())
			{
				const FVector aside(-300, 300, 0);
				const FVector pole = FindNearest<AQPBuildablePowerPole>()->GetActorLocation();
				Build(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"),
					{{pole + aside, pole + FVector(0, 0, 250)},
						{thing->GetActorLocation() + aside, thing->GetActorLocation() + FVector(0, 0, 150)}});
			}
			return port && port->IsConnected();
		},
		[find] { return FString::Printf(TEXT("has power at %s"), *find()->GetName()); }});
}
