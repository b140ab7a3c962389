// Round of a simulated player (SampleRound.h) for the woods: picks berries, finds a saw that lies there, and fells a tree with it.

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	class FWoodRound : public FSampleRound
	{
	public:
		explicit FWoodRound(AQPPlayerController* player);

	private:
		/** Walks to the nearest plant of this kind and looks at `height` cm above its base. Returns true on arrival. */
		bool StandBefore(TSubclassOf<UQPFoliageIdentifier> kind, double height);
		void PlanFinding(const TCHAR* pickup, TSubclassOf<UQPItemDescriptor> item);
		/** Returns true once the player has more of the item than at the start of the step. */
		bool HasMore(const TCHAR* item);
	};

	const TSampleRoundCommand<FWoodRound> PlayWood(
		TEXT("PlayWoodRound"), TEXT("Lets your character pick berries, find saws and cut down trees. For up to two players."));
}

FWoodRound::FWoodRound(AQPPlayerController* player) : FSampleRound(player)
{
	const TSubclassOf<UQPItemDescriptor> saw = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Chainsaw"));
	Steps.Add({TEXT("picks berries"),
		[this]
		{
			const bool isThere = StandBefore(UQPFoliageIdentifier_Pickupable::StaticClass(), 50);
			HoldUse(isThere && Sees(GetBody()->GetFoliagePickup()));
			const bool isDone = HasMore(TEXT("Desc_RedBerry"));
			if (isDone)
			{
				HoldUse(false);
			}
			return isDone;
		},
		[this]
		{ return FString::Printf(TEXT("picks berries, and has %d"), Count(GetPockets(), FindItem(TEXT("Desc_RedBerry")))); }});
	PlanFinding(TEXT("World/Pickup_Chainsaw"), saw);
	PlanFinding(TEXT("World/Pickup_Briquettes"), FindItem(TEXT("Desc_Briquette")));
	PlanTakingInHand(saw);
	Steps.Add({TEXT("fells a tree"),
		[this]
		{
			Hold(EKeys::LeftMouseButton, StandBefore(UQPFoliageIdentifier_Chainsawable::StaticClass(), 150));
			const bool isDone = HasMore(TEXT("Desc_DryWood"));
			if (isDone)
			{
				Hold(EKeys::LeftMouseButton, false);
			}
			return isDone;
		},
		[this]
		{
			return FString::Printf(
				TEXT("fells a tree, and has %d pieces of wood"), Count(GetPockets(), FindItem(TEXT("Desc_DryWood"))));
		}});
}

bool FWoodRound::HasMore(const TCHAR* item)
{
	const int32 count = Count(GetPockets(), FindItem(item));
	if (IsFirstTry())
	{
		Remembered = count;
	}
	return count > Remembered;
}

bool FWoodRound::StandBefore(TSubclassOf<UQPFoliageIdentifier> kind, double height)
{
	constexpr float Far = 30000;
	constexpr double Before = 220;
	const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(GetBody()->GetWorld());
	UHierarchicalInstancedStaticMeshComponent* component = nullptr;
	int32 instance = INDEX_NONE;
	FVector plant;
	EProximityEffectTypes type;
	const bool isStillThere = foliage->GetClosestFoliage(Place, 10, kind, component, instance, plant, type);
	if (!isStillThere && !foliage->GetClosestFoliage(GetBody()->GetActorLocation(), Far, kind, component, instance, plant, type))
	{
		return false;
	}
	Place = plant;
	if (FVector::Dist2D(Place, GetBody()->GetActorLocation()) > Before)
	{
		WalkTo(Place);
		return false;
	}
	Hold(EKeys::W, false);
	LookAt(Place + FVector(0, 0, height));
	return true;
}

void FWoodRound::PlanFinding(const TCHAR* pickup, TSubclassOf<UQPItemDescriptor> item)
{
	Steps.Add({TEXT("finds what somebody has left"),
		[this, pickup, item]
		{
			const bool hasIt = Count(GetPockets(), item) > 0;
			Use(hasIt ? nullptr
					  : FindNearest(LoadSample<AActor>(pickup),
							[](const AActor* thing) { return !static_cast<const AQPItemPickup*>(thing)->IsPickedUp(); }));
			return hasIt;
		},
		[item] { return FString::Printf(TEXT("finds a %s"), *UQPItemDescriptor::GetItemName(item).ToString().ToLower()); }});
}
