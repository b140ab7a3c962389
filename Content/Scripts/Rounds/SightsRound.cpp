// What a player finds around the camp: a capsule with its cargo, another one that wants power, and a radar mast that knows of both.

#include "Character/QPCharacterPlayer.h"
#include "Environment/QPBuildableRadarTower.h"
#include "Environment/QPDropPod.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPPowerConnectionComponent.h"
#include "SampleCapsuleRequests.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	class FSightsRound : public FSampleRound
	{
	public:
		explicit FSightsRound(AQPPlayerController* player);

	private:
		/** The same one all the time, also when it is empty. */
		AQPDropPod* FindCapsule(EQPDropPodUnlockCostType price) const;
		AActor* FindMast() const
		{
			return FindNearest(AQPBuildableRadarTower::StaticClass(), [](const AActor*) { return true; });
		}
		void PlanLooting(EQPDropPodUnlockCostType price);
		/** With a line from the nearest pole, unless somebody was quicker. */
		void PlanPowering(TFunction<AActor*()> find);
	};

	const TSampleRoundCommand<FSightsRound> PlaySights(TEXT("PlaySightsRound"),
		TEXT("The same for the capsules and the radar mast, for any number of players: whoever comes first gets the disk."));
}

FSightsRound::FSightsRound(AQPPlayerController* player) : FSampleRound(player)
{
	PlanLooting(EQPDropPodUnlockCostType::None);
	Steps.Add({TEXT("pick up cargo"),
		[this]
		{
			AActor* const cargo = FindNearest(AQPItemPickup_Spawnable::StaticClass(),
				[](const AActor* thing) { return !static_cast<const AQPItemPickup*>(thing)->IsPickedUp(); });
			const bool isFar = !cargo || FVector::Dist2D(cargo->GetActorLocation(), GetBody()->GetActorLocation()) > 1000;
			Use(isFar ? nullptr : cargo);
			return isFar;
		},
		[this] { return FString::Printf(TEXT("picks up cargo: %s"), *List(GetPockets())); }});
	PlanPowering([this]() -> AActor* { return FindCapsule(EQPDropPodUnlockCostType::Power); });
	PlanLooting(EQPDropPodUnlockCostType::Power);
	PlanPowering([this] { return FindMast(); });
	Steps.Add({TEXT("ask the radar mast"),
		[this]
		{
			auto* const mast = static_cast<AQPBuildableRadarTower*>(FindMast());
			return mast && OpenWindow(mast) && mast->FindRadarTowerRepresentation() && mast->IsProducing();
		},
		[] { return FString(TEXT("asks the radar mast what there is")); }});
}

AQPDropPod* FSightsRound::FindCapsule(EQPDropPodUnlockCostType price) const
{
	return static_cast<AQPDropPod*>(FindNearest(AQPDropPod::StaticClass(),
		[price](const AActor* thing) { return static_cast<const AQPDropPod*>(thing)->GetUnlockCost().CostType == price; }));
}

void FSightsRound::PlanLooting(EQPDropPodUnlockCostType price)
{
	Steps.Add({TEXT("empty a capsule"),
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
				GetRequests<USampleCapsuleRequests>()->Server_OpenCapsule();
			}
			else
			{
				GetRequests()->Server_TakeAll(capsule->GetLootInventory(), GetPockets());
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
	Steps.Add({TEXT("lead a power line there"),
		[this, find]
		{
			const AActor* const thing = find();
			const UQPPowerConnectionComponent* const port =
				thing ? thing->FindComponentByClass<UQPPowerConnectionComponent>() : nullptr;
			if (!port || port->IsConnected())
			{
				const bool isAway = !GetBody()->IsBuildGunEquipped();
				if (!isAway && IsTimeToTry())
				{
					GetBody()->UnequipBuildGun();
				}
				return port && isAway;
			}
			const FVector aside(-300, 300, 0);
			const FVector pole =
				FindNearest(AQPBuildablePowerPole::StaticClass(), [](const AActor*) { return true; })->GetActorLocation();
			Build(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"),
				{{pole + aside, pole + FVector(0, 0, 250)},
					{thing->GetActorLocation() + aside, thing->GetActorLocation() + FVector(0, 0, 150)}});
			return false;
		},
		[find] { return FString::Printf(TEXT("has power at %s"), *find()->GetName()); }});
}
