// What everybody can do in the camp: pick up, store, craft, die, and come back.

#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "SampleRound.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"

namespace
{
	constexpr int32 SmallStack = 5;
	constexpr int32 PlatesToPress = 3;

	TSubclassOf<AActor> FindBuilding(const TCHAR* name)
	{
		return LoadSample<AActor>(TEXT("Machines"), name);
	}
}

const FKey FSampleRound::NewLifeKey = EKeys::E;

void FSampleRound::PlanStart()
{
	Steps.Add({TEXT("come into the world"),
		[this] { return GetBody() && GetBody()->IsAliveAndWell() && !Player->IsRespawning() && GetRequests(); },
		[this] { return FString::Printf(TEXT("stands in the camp, with %s"), *List(GetPockets())); }});
}

void FSampleRound::PlanKeys()
{
	Steps.Add({TEXT("choose other keys"),
		[this]
		{
			UQPInputLibrary::RebindEnhancedKeyMapping(Player.Get(), TEXT("PlayerActions_Use"), EKeys::C, {EKeys::LeftShift});
			return true;
		},
		[] { return FString(TEXT("chooses other keys for using things")); }});
}

void FSampleRound::PlanPockets()
{
	Steps.Add({TEXT("pick up the ingots"),
		[this]
		{
			Use(FindNearest(AQPItemPickup::StaticClass(),
				[](const AActor* thing)
				{
					const AQPItemPickup* const pickup = static_cast<const AQPItemPickup*>(thing);
					return !pickup->IsPickedUp() && pickup->GetPickupItemClass() == Ingot();
				}));
			return Count(GetPockets(), Ingot()) > 0;
		},
		[this]
		{
			return FString::Printf(
				TEXT("picks up %d ingots with %s"), Count(GetPockets(), Ingot()), *GetBody()->GetUseKeyName().ToString());
		}});
}

void FSampleRound::PlanContainer()
{
	Steps.Add({TEXT("open the container"), [this] { return OpenNearest(FindBuilding(TEXT("Build_SmallContainer"))); },
		[this] { return FString::Printf(TEXT("opens the container and finds %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("put the plates into it"),
		[this]
		{
			const int32 slot = GetPockets()->FindFirstIndexWithItemType(Plate());
			if (slot != INDEX_NONE && IsTimeToTry())
			{
				// Those who were here before have left small stacks everywhere.
				if (GetOpened()->FindEmptyIndex() == INDEX_NONE)
				{
					GetRequests()->Server_Sort(GetOpened());
				}
				GetRequests()->Server_MoveStack(GetPockets(), slot, GetOpened(), GetOpened()->FindEmptyIndex());
			}
			return slot == INDEX_NONE && Count(GetOpened(), Plate()) > SmallStack;
		},
		[this] { return FString::Printf(TEXT("puts the plates into it: %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("split the stack"),
		[this]
		{
			if (IsFirstTry())
			{
				GetRequests()->Server_SplitStack(GetOpened(), FindStack(false), SmallStack);
			}
			return FindStack(true) != INDEX_NONE;
		},
		[this] { return FString::Printf(TEXT("splits the stack: %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("take the small stack back"),
		[this]
		{
			const int32 numPlates = Count(GetPockets(), Plate());
			const int32 slot = FindStack(true);
			if (numPlates == SmallStack || !IsTimeToTry())
			{
				return numPlates == SmallStack;
			}
			if (numPlates > 0)
			{
				// Others have moved things about in the meantime, and it got something else.
				GetRequests()->Server_MoveStack(
					GetPockets(), GetPockets()->FindFirstIndexWithItemType(Plate()), GetOpened(), GetOpened()->FindEmptyIndex());
			}
			else if (slot == INDEX_NONE)
			{
				// Somebody took it first.
				GetRequests()->Server_SplitStack(GetOpened(), FindStack(false), SmallStack);
			}
			else
			{
				GetRequests()->Server_MoveStack(GetOpened(), slot, GetPockets(), GetPockets()->FindEmptyIndex());
			}
			return false;
		},
		[this] { return FString::Printf(TEXT("takes the small stack back, which leaves %s"), *List(GetOpened())); }});
}

void FSampleRound::PlanBench()
{
	Steps.Add({TEXT("take the place at the bench"), [this] { return OpenNearest(FindBuilding(TEXT("Build_CraftingBench"))); },
		[] { return FString(TEXT("stands at the crafting bench")); }});
	Steps.Add({TEXT("press three plates"),
		[this]
		{
			UQPWorkBench* const bench = GetRequests()->GetOpened()->FindComponentByClass<UQPWorkBench>();
			if (IsFirstTry())
			{
				Remembered = Count(GetPockets());
				bench->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate")));
			}
			if (Count(GetPockets(), Plate()) < SmallStack + PlatesToPress)
			{
				bench->Produce(DeltaSeconds);
				return false;
			}
			return Count(GetPockets()) == Remembered;
		},
		[this] { return FString::Printf(TEXT("presses ingots and has %s now"), *List(GetPockets())); }});
	Steps.Add({TEXT("upload a plate"),
		[this]
		{
			const AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(GetBody()->GetWorld());
			UQPInventoryComponent* const upload = GetBody()->GetUploadInventory();
			if (IsFirstTry())
			{
				Remembered = store->GetNumItemsFromCentralStorage(Plate());
				GetRequests()->Server_MoveStack(GetPockets(), GetPockets()->FindFirstIndexWithItemType(Plate()), upload, 0);
			}
			return store->GetNumItemsFromCentralStorage(Plate()) > Remembered &&
				   Count(upload, Plate()) == SmallStack + PlatesToPress - 1;
		},
		[this]
		{
			return FString::Printf(TEXT("uploads plates: everybody can craft with %d of them"),
				AQPCentralStorageSubsystem::Get(GetBody()->GetWorld())->GetNumItemsFromCentralStorage(Plate()));
		}});
}

void FSampleRound::PlanDeath()
{
	Steps.Add({TEXT("come back to life"),
		[this]
		{
			if (IsFirstTry())
			{
				GetRequests()->Server_Close();
				Remembered = CountPossessions();
				Player->Suicide();
			}
			const AQPCharacterPlayer* const body = GetBody();
			Hold(NewLifeKey, body && !body->IsAliveAndWell() && !HeldKeys.Contains(NewLifeKey));
			return body && body->IsAliveAndWell() && !Player->IsRespawning() && CountPossessions() < Remembered;
		},
		[this] { return FString::Printf(TEXT("dies, comes back, and has %s"), *List(GetPockets())); }});
	Steps.Add({TEXT("find the crate"), [this] { return OpenNearest(AQPCrate::StaticClass()); },
		[this] { return FString::Printf(TEXT("finds the crate, with %s"), *List(GetOpened())); }});
	Steps.Add({TEXT("take everything back"),
		[this]
		{
			// Somebody else who died here may have emptied it: then theirs is still there.
			if (CountPossessions() < Remembered && (GetOpened() || OpenNearest(AQPCrate::StaticClass())) && IsTimeToTry())
			{
				GetRequests()->Server_TakeAll(GetOpened(), GetPockets());
			}
			return CountPossessions() == Remembered && !GetOpened();
		},
		[this] { return FString::Printf(TEXT("takes everything back: %s"), *List(GetPockets())); }});
}

int32 FSampleRound::FindStack(bool isSmall) const
{
	TArray<FInventoryStack> stacks;
	GetOpened()->GetInventoryStacks(stacks, true);
	return stacks.IndexOfByPredicate(
		[isSmall](const FInventoryStack& stack)
		{
			return stack.HasItems() && stack.Item.GetItemClass() == Plate() &&
				   (isSmall ? stack.NumItems == SmallStack : stack.NumItems > SmallStack);
		});
}

int32 FSampleRound::CountPossessions() const
{
	return Count(GetPockets()) + Count(GetBody()->GetUploadInventory());
}
