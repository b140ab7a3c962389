#include "SampleRequests.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryComponentTrash.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPWorkBench.h"
#include "Resources/QPPortableMiner.h"
#include "SampleContent.h"
#include "Storage/QPCentralStorageSubsystem.h"

UQPRemoteCallObject* USampleRequests::Find(const AQPCharacterPlayer* player, TSubclassOf<UQPRemoteCallObject> type)
{
	const AQPPlayerController* const controller = player ? player->GetQPPlayerController() : nullptr;
	return controller ? controller->GetRemoteCallObjectOfClass(type) : nullptr;
}

void USampleRequests::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(USampleRequests, mOpened);
}

// Opening and closing objects

AQPCharacterPlayer* USampleRequests::FindUser(const AActor& thing, const AQPCharacterPlayer* player)
{
	const UQPWorkBench* const bench = thing.FindComponentByClass<UQPWorkBench>();
	AQPCharacterPlayer* const user = bench ? bench->GetWorkBenchUser() : nullptr;
	// Ignores users who have died, left the game or walked away without closing the window
	return IsValid(user) && user != player && user->IsAliveAndWell() && user->IsPossessed() && user->CanReach(&thing) ? user
																													  : nullptr;
}

void USampleRequests::Server_Open_Implementation(AActor* thing)
{
	AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	if (!player || !player->IsAliveAndWell() || !player->CanReach(thing) || !thing->Implements<UQPUseableInterface>() ||
		!IQPUseableInterface::Execute_IsUseable(thing))
	{
		return;
	}
	UQPWorkBench* const bench = thing->FindComponentByClass<UQPWorkBench>();
	if (thing == mOpened && player == mOpenedBy)
	{
		return;
	}
	Close();
	if (FindUser(*thing, player))
	{
		return;
	}
	mOpened = thing;
	mOpenedBy = player;
	GetOwnerPlayerController()->OnEndPlay.AddUniqueDynamic(this, &USampleRequests::OnPlayerLeft);
	player->OnEndPlay.AddUniqueDynamic(this, &USampleRequests::OnPlayerLeft);
	IQPUseableInterface::Execute_RegisterInteractingPlayer(thing, player);
	if (bench)
	{
		bench->SetWorkBenchUser(player);
	}
}

QP_SERVER_CALL(USampleRequests, Server_Close).EvenDead();
void USampleRequests::Server_Close_Implementation()
{
	Close();
}

void USampleRequests::OnPlayerLeft(AActor* actor, EEndPlayReason::Type reason)
{
	// The body of a player who has died may vanish while the next one has a window open.
	const bool isOtherBody = actor->IsA<AQPCharacterPlayer>() && actor != mOpenedBy;
	if (reason == EEndPlayReason::Destroyed && !isOtherBody)
	{
		Close();
	}
}

void USampleRequests::Close()
{
	AActor* const thing = Exchange(mOpened, nullptr);
	AQPCharacterPlayer* const player = Exchange(mOpenedBy, nullptr);
	if (!IsValid(thing) || !IsValid(player))
	{
		return;
	}
	IQPUseableInterface::Execute_UnregisterInteractingPlayer(thing, player);
	UQPWorkBench* const bench = thing->FindComponentByClass<UQPWorkBench>();
	if (bench && bench->GetWorkBenchUser() == player)
	{
		bench->SetWorkBenchUser(nullptr);
	}
}

// Moving items

bool USampleRequests::HasOpen(const AActor* thing) const
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	return IsValid(thing) && thing == mOpened && player && player == mOpenedBy && player->IsAliveAndWell() &&
		   player->CanReach(thing);
}

bool USampleRequests::IsAtHand(const UQPInventoryComponent* inventory) const
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	const AActor* const owner = IsValid(inventory) ? inventory->GetOwner() : nullptr;
	return HasOpen(owner) || (owner && owner == player && player->IsAliveAndWell());
}

void USampleRequests::Server_SplitStack_Implementation(UQPInventoryComponent* inventory, int32 slot, int32 numToMove)
{
	if (IsAtHand(inventory) && inventory->IsValidIndex(slot) && numToMove > 0)
	{
		inventory->SplitStackAtIdx(slot, numToMove);
	}
}

void USampleRequests::Server_Sort_Implementation(UQPInventoryComponent* inventory)
{
	if (IsAtHand(inventory))
	{
		inventory->SortInventory();
	}
}

void USampleRequests::Server_TakeAll_Implementation(
	UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item)
{
	if (IsAtHand(source) && IsAtHand(target))
	{
		UQPInventoryLibrary::GrabAllItemsFromInventory(source, target, item);
	}
}

void USampleRequests::Server_TakeHalf_Implementation(
	UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item)
{
	if (!IsAtHand(source) || !IsAtHand(target) || source == target || !item)
	{
		return;
	}
	int32 left = source->GetNumItems(item) / 2;
	for (const int32 slot : FindStacks(*source, item))
	{
		const FInventoryStack& stack = source->GetStackFromIndex(slot);
		// Items with a state of their own, such as tools, are not divided.
		if (left > 0 && !stack.Item.HasState())
		{
			const int32 moved = target->AddStack(FInventoryStack(FMath::Min(left, stack.NumItems), item), true);
			if (moved == 0)
			{
				return;
			}
			source->RemoveFromIndex(slot, moved, target);
			left -= moved;
		}
	}
}

TArray<int32> USampleRequests::FindStacks(const UQPInventoryComponent& inventory, TSubclassOf<UQPItemDescriptor> item)
{
	TArray<int32> stacks;
	for (int32 slot = 0; slot < inventory.GetSizeLinear(); ++slot)
	{
		const FInventoryStack& stack = inventory.GetStackFromIndex(slot);
		if (stack.HasItems() && stack.Item.GetItemClass() == item)
		{
			stacks.Add(slot);
		}
	}
	stacks.Sort([&inventory](int32 a, int32 b)
		{ return inventory.GetStackFromIndex(a).NumItems < inventory.GetStackFromIndex(b).NumItems; });
	return stacks;
}

UQPInventoryComponentEquipment* USampleRequests::FindPlaceToWear(
	const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item)
{
	for (const EEquipmentSlot place : {EEquipmentSlot::ES_ARMS, EEquipmentSlot::ES_BACK, EEquipmentSlot::ES_LEGS,
			 EEquipmentSlot::ES_HEAD, EEquipmentSlot::ES_BODY})
	{
		UQPInventoryComponentEquipment* const slots = player.GetEquipmentSlot(place);
		if (slots && item && slots->IsItemAllowed(item, 0))
		{
			return slots;
		}
	}
	return nullptr;
}

void USampleRequests::Server_PutOn_Implementation(TSubclassOf<UQPItemDescriptor> item)
{
	AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	UQPInventoryComponent* const pockets = player ? player->GetInventory() : nullptr;
	const int32 slot = pockets && item ? pockets->FindFirstIndexWithItemType(item) : INDEX_NONE;
	UQPInventoryComponentEquipment* const place = slot == INDEX_NONE ? nullptr : FindPlaceToWear(*player, item);
	if (!place)
	{
		return;
	}
	const int32 empty = place->FindEmptyIndex();
	const int32 target = empty == INDEX_NONE ? FMath::Max(place->GetActiveIndex(), 0) : empty;
	// Swimmers cannot use their hands.
	if (UQPInventoryLibrary::MoveInventoryItem(pockets, slot, place, target) && !player->GetCharacterMovement()->IsSwimming())
	{
		place->SetActiveIndex(target);
		if (place == player->GetEquipmentSlot(EEquipmentSlot::ES_ARMS))
		{
			// Otherwise, the build gun would stay in the hands instead of the chosen tool.
			player->UnequipBuildGun();
		}
	}
}

void USampleRequests::Server_TakeInHand_Implementation(int32 slot)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	UQPInventoryComponentEquipment* const hands = player ? player->GetEquipmentSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	if (hands && hands->IsValidIndex(slot) && !player->GetCharacterMovement()->IsSwimming())
	{
		hands->SetActiveIndex(slot);
	}
}

void USampleRequests::Server_Drop_Implementation(TSubclassOf<UQPItemDescriptor> item)
{
	constexpr float Distance = 100.f;
	AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	UQPInventoryComponent* const pockets = player ? player->GetInventory() : nullptr;
	const TArray<int32> stacks = pockets ? FindStacks(*pockets, item) : TArray<int32>();
	if (stacks.IsEmpty())
	{
		return;
	}
	const FInventoryStack stack = pockets->GetStackFromIndex(stacks[0]);
	FVector place = player->GetActorLocation();
	FRotator rotation = FRotator::ZeroRotator;
	AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(player, Distance, stack, place, rotation);
	if (AQPItemPickup_Spawnable::AddItemToWorldStackAtLocation(pockets, stack, place, rotation))
	{
		pockets->RemoveAllFromIndex(stacks[0]);
	}
}

void USampleRequests::Server_ThrowAway_Implementation(TSubclassOf<UQPItemDescriptor> item)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	UQPInventoryComponent* const pockets = player ? player->GetInventory() : nullptr;
	const TArray<int32> stacks = pockets ? FindStacks(*pockets, item) : TArray<int32>();
	if (!stacks.IsEmpty())
	{
		UQPInventoryLibrary::MoveInventoryItem(pockets, stacks[0], player->GetTrashSlot(), 0);
	}
}

void USampleRequests::Server_Fetch_Implementation(TSubclassOf<UQPItemDescriptor> item)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	if (player && item)
	{
		UQPInventoryLibrary::MoveItemFromCentralStorage(
			FItemAmount(item, UQPItemDescriptor::GetStackSize(item)), player->GetInventory());
	}
}

void USampleRequests::Server_SortShared_Implementation()
{
	if (AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(GetOwnerPlayerCharacter()))
	{
		storage->SortItemsInStorage();
	}
}

TArray<FInventoryStack> USampleRequests::PackDrill(const AQPPortableMiner& drill)
{
	TArray<FInventoryStack> stacks = {FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_DrillCase")))};
	drill.GetDismantleInventoryReturns(stacks);
	return stacks;
}

void USampleRequests::Server_PickUpDrill_Implementation()
{
	AQPPortableMiner* const drill = Cast<AQPPortableMiner>(mOpened.Get());
	if (!HasOpen(drill))
	{
		return;
	}
	const TArray<FInventoryStack> returns = PackDrill(*drill);
	UQPInventoryComponent* const pockets = GetOwnerPlayerCharacter()->GetInventory();
	if (pockets->HasEnoughSpaceForStacks(returns))
	{
		pockets->AddStacks(returns);
		Close();
		drill->Destroy();
	}
}

void USampleRequests::Server_PayCraft_Implementation(UQPWorkBench* bench, TSubclassOf<UQPRecipe> recipe)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetOwnerPlayerController()->GetWorld());
	if (!IsValid(bench) || !player || bench->GetWorkBenchUser() != player || !player->IsAliveAndWell() ||
		!player->CanReach(bench->GetOwner()) || !recipe || !recipes || !recipes->IsRecipeAvailable(recipe))
	{
		return;
	}
	const bool isMadeHere =
		UQPRecipe::IsProducedIn(recipe, bench->GetOwner()->GetClass()) || UQPRecipe::IsProducedIn(recipe, bench->GetClass());
	if (isMadeHere && recipe.GetDefaultObject()->GetProducts().Num() == 1 &&
		SpendCraftTime(UQPRecipe::GetManualManufacturingDuration(recipe) / bench->GetManufacturingSpeed()))
	{
		bench->RemoveIngredientsAndAwardRewards(bench->GetInventory(), recipe);
	}
}

bool USampleRequests::SpendCraftTime(float duration)
{
	const AQPPlayerController& controller = *GetOwnerPlayerController();
	const UWorld& world = *controller.GetWorld();
	const double now = world.GetTimeSeconds();
	// The host may do everything, and there is a cheat for faster crafting.
	const bool isLimited = !controller.IsLocalController() && !controller.CheatManager;
	if (isLimited && mCraftedUntil > now)
	{
		return false;
	}
	// After the connection was silent, the reports of all crafts arrive together. So the player may use the time of the longest silence
	// that a connection survives, but no time before the player joined.
	constexpr double LongestSilence = 60.;
	const double silence = LongestSilence * FMath::Max(world.GetWorldSettings()->GetEffectiveTimeDilation(), 1.f);
	mCraftedUntil = FMath::Max3(mCraftedUntil + duration, now - silence, controller.CreationTime);
	return true;
}
