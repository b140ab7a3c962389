#include "Character/QPCharacterPlayer.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryLibrary.h"
#include "ItemsGame.h"
#include "Math/RandomStream.h"
#include "NetBench.h"
#include "Recipes/QPRecipe.h"
#include "SaveArchives.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	// Stacks hold 100 items unless declared otherwise.
	constexpr const char* Content = R"({
		"Cat_Parts": { "parent": "QPItemCategory", "mDisplayName": "Parts" },
		"Desc_Bolt": { "parent": "QPItemDescriptor", "mDisplayName": "bolt", "mCategory": "Cat_Parts" },
		"Desc_Rod": { "parent": "QPItemDescriptor", "mDisplayName": "Rod", "mCategory": "Cat_Parts" },
		"Desc_LongRod": { "parent": "Desc_Rod", "mDisplayName": "Long Rod", "mCategory": "Cat_Parts" },
		"Desc_Fuel": { "parent": "QPItemDescriptor", "mRadioactiveDecay": 2, "mCanBeDiscarded": false },
		"Desc_Odd": { "parent": "QPItemDescriptor", "mStackSize": "SS_LAST_ENUM" },
		"Equip_Saw": { "parent": "QPEquipment", "mEquipmentSlot": "ES_ARMS" },
		"Equip_Hat": { "parent": "QPEquipment", "mEquipmentSlot": "ES_HEAD" },
		"Desc_Saw": { "parent": "QPEquipmentDescriptor", "mDisplayName": "Saw", "mCategory": "Cat_Parts", "mEquipmentClass": "Equip_Saw",
			"mStackSize": "SS_ONE" },
		"Desc_Saws": { "parent": "Desc_Saw", "mStackSize": "SS_SMALL" },
		"Desc_Hat": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Hat", "mStackSize": "SS_ONE" },
		"Recipe_Frame": { "parent": "QPRecipe", "mIngredients": [{ "ItemClass": "Desc_Bolt", "Amount": 5 }] }
	})";

	class Inventories : public testing::Test
	{
	protected:
		Inventories() { Folder.Write(TEXT("Inventories.json"), Content); }

		UClass* Load(const TCHAR* name) const
		{
			UClass* const type = LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/ItemsTests/%s.%s_C"), name, name));
			EXPECT_TRUE(type) << FString(name);
			return type;
		}
		FInventoryStack Make(int32 count, const TCHAR* name, int32 charge = 0) const
		{
			FInventoryStack stack(count, Load(name));
			if (charge != 0)
			{
				const FTestItemState state{charge, FString()};
				stack.Item.SetItemState(FQPDynamicStruct(FTestItemState::StaticStruct(), &state));
			}
			return stack;
		}

		/** Describes each slot, such as "100 Bolt, -, 5 Rod *". A star marks an item with a state. */
		static FString Describe(const UQPInventoryComponent* inventory)
		{
			TArray<FInventoryStack> stacks;
			if (inventory)
			{
				inventory->GetInventoryStacks(stacks, true);
			}
			return FString::JoinBy(stacks, TEXT(", "),
				[](const FInventoryStack& stack)
				{
					const FString name =
						GetNameSafe(stack.Item.GetItemClass()).Replace(TEXT("Desc_"), TEXT("")).Replace(TEXT("_C"), TEXT(""));
					return stack.HasItems() ? FString::Printf(TEXT("%d %s%s"), stack.NumItems, *name,
												  stack.Item.HasState() ? TEXT(" *") : TEXT(""))
											: FString(TEXT("-"));
				});
		}

		const FContentFolder Folder{TEXT("/ItemsTests/")};
	};

	/** An inventory in a world of its own. */
	class Inventory : public Inventories
	{
	protected:
		Inventory() { Items->Resize(4); }

		FTestWorld World{{.GameMode = AItemsGameMode::StaticClass()}};
		ATestCrate* const Crate = World.Spawn<ATestCrate>();
		UQPInventoryComponent* const Items = Crate->Inventory;
	};
}

TEST_F(Inventory, FillsStacksFirstAndThenEmptySlots)
{
	EXPECT_EQ(Items->AddStackToIndex(2, Make(80, TEXT("Desc_Bolt"))), 80);
	EXPECT_EQ(Items->AddStack(Make(30, TEXT("Desc_Bolt"))), 30);
	EXPECT_EQ(Describe(Items), TEXT("10 Bolt, -, 100 Bolt, -"));

	// An item with a state does not stack with others.
	EXPECT_EQ(Items->AddStack(Make(1, TEXT("Desc_Bolt"), 7)), 1);
	EXPECT_EQ(Describe(Items), TEXT("10 Bolt, 1 Bolt *, 100 Bolt, -"));

	// If only a part fits, that part is added, and the result is its number.
	EXPECT_EQ(Items->AddStack(Make(500, TEXT("Desc_Bolt")), true), 190);
	EXPECT_EQ(Describe(Items), TEXT("100 Bolt, 1 Bolt *, 100 Bolt, 100 Bolt"));
	EXPECT_EQ(Items->AddStack(Make(1, TEXT("Desc_Rod")), true), 0);
	EXPECT_EQ(Items->AddStackToIndex(0, Make(1, TEXT("Desc_Bolt")), true), 0);

	Items->Remove(Load(TEXT("Desc_Bolt")), 150);
	EXPECT_EQ(Describe(Items), TEXT("100 Bolt, 1 Bolt *, 50 Bolt, -"));
	Items->RemoveFromIndex(2, 51);
	EXPECT_EQ(Items->GetNumItems(Load(TEXT("Desc_Bolt"))), 151);
}

TEST_F(Inventory, ObeysItemFiltersSlotSizesAndLocks)
{
	Items->SetAllowedItemOnIndex(0, Load(TEXT("Desc_Rod")));
	Items->AddArbitrarySlotSize(0, 500);
	EXPECT_EQ(Items->AddStackToIndex(0, Make(1, TEXT("Desc_LongRod"))), 0);
	EXPECT_EQ(Items->AddStack(Make(600, TEXT("Desc_Rod"))), 600);
	EXPECT_EQ(Describe(Items), TEXT("500 Rod, 100 Rod, -, -"));

	Items->mItemFilter.BindLambda([](TSubclassOf<UObject> type, int32 slot) { return type->GetName() != TEXT("Desc_Bolt_C"); });
	EXPECT_EQ(Items->AddStack(Make(1, TEXT("Desc_Bolt"))), 0);
	Items->SetLocked(true);
	EXPECT_EQ(Items->AddStack(Make(1, TEXT("Desc_Rod"))), 0);
	Items->SetLocked(false);
	EXPECT_TRUE(Items->HasEnoughSpaceForStacks({Make(100, TEXT("Desc_Rod")), Make(100, TEXT("Desc_LongRod"))}));
	EXPECT_FALSE(Items->HasEnoughSpaceForStacks({Make(100, TEXT("Desc_Rod")), Make(101, TEXT("Desc_LongRod"))}));

	// The size of a slot matters, not the size of a normal stack.
	UQPInventoryComponent* const other = UQPInventoryLibrary::CreateInventoryComponent(Crate, TEXT("Other"));
	other->Resize(1);
	other->AddArbitrarySlotSize(0, 300);
	UQPInventoryLibrary::MoveInventoryItem(Items, 1, other, 0);
	EXPECT_EQ(other->AddStack(Make(250, TEXT("Desc_Rod")), true), 200);
	EXPECT_EQ(Items->AddStackToIndex(1, Make(100, TEXT("Desc_Rod"))), 100);

	// The filter decides for each slot.
	Items->Empty();
	Items->mItemFilter.BindLambda([](TSubclassOf<UObject> type, int32 slot) { return slot == INDEX_NONE || slot == 2; });
	EXPECT_EQ(Items->AddStack(Make(150, TEXT("Desc_Bolt")), true), 100);
	EXPECT_EQ(Describe(Items), TEXT("-, -, 100 Bolt, -"));
	Items->mItemFilter.Unbind();
	Items->Empty();
	EXPECT_EQ(Items->AddStack(Make(600, TEXT("Desc_Rod"))), 600);

	// An item without a valid stack size fits nowhere.
	EXPECT_EQ(Items->AddStack(Make(3, TEXT("Desc_Odd")), true), 0);
	EXPECT_EQ(Describe(Items), TEXT("500 Rod, 100 Rod, -, -"));
}

TEST_F(Inventory, SortsByKindAndFullness)
{
	const auto fill = [&]
	{
		Items->Empty();
		Items->Resize(6);
		Items->AddStackToIndex(0, Make(70, TEXT("Desc_Rod")));
		Items->AddStackToIndex(1, Make(70, TEXT("Desc_Rod")));
		Items->AddStackToIndex(2, Make(3, TEXT("Desc_Bolt")));
		Items->AddStackToIndex(3, Make(100, TEXT("Desc_Bolt")));
		Items->AddStackToIndex(4, Make(1, TEXT("Desc_Saw")));
		Items->AddStackToIndex(5, Make(70, TEXT("Desc_Rod")));
	};
	fill();
	Items->SortInventory();
	EXPECT_EQ(Describe(Items), TEXT("1 Saw, 100 Bolt, 3 Bolt, 100 Rod, 100 Rod, 10 Rod"));

	// A slot with its own rule is not sorted. The others are sorted around it.
	fill();
	Items->AddArbitrarySlotSize(2, 7);
	Items->SortInventory();
	EXPECT_EQ(Describe(Items), TEXT("1 Saw, 100 Bolt, 3 Bolt, 100 Rod, 100 Rod, 10 Rod"));
	Items->AddArbitrarySlotSize(2, 0);

	fill();
	Items->SetCanBeRearranged(false);
	Items->SortInventory();
	EXPECT_EQ(Describe(Items), TEXT("70 Rod, 70 Rod, 3 Bolt, 100 Bolt, 1 Saw, 70 Rod"));
}

TEST_F(Inventory, NotifiesListenersOfEverySlotChange)
{
	TArray<int32> changed;
	Items->mNativeSlotChangedDelegate.AddLambda([&](int32 slot) { changed.AddUnique(slot); });
	const auto toldOf = [&](const TArray<int32>& slots)
	{
		changed.Sort();
		return Exchange(changed, TArray<int32>()) == slots;
	};
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(World);
	const auto countEmitters = [&]
	{
		World.Step();
		const FRadioactiveSource* const source = radioactivity->FindSource(Items);
		return source ? source->Emitters.Num() : 0;
	};

	Items->AddStackToIndex(1, Make(60, TEXT("Desc_Fuel")));
	Items->AddStackToIndex(3, Make(60, TEXT("Desc_Fuel")));
	EXPECT_TRUE(toldOf({1, 3}));
	Items->SortInventory();
	EXPECT_TRUE(toldOf({0, 1, 3}));
	EXPECT_EQ(Describe(Items), TEXT("100 Fuel, 20 Fuel, -, -"));
	EXPECT_EQ(countEmitters(), 2);
	Items->Resize(1);
	EXPECT_TRUE(toldOf({1}));
	EXPECT_EQ(countEmitters(), 1);
	Items->Remove(Load(TEXT("Desc_Fuel")), 1);
	EXPECT_TRUE(toldOf({0}));

	UQPInventoryComponent* const other = UQPInventoryLibrary::CreateInventoryComponent(Crate, TEXT("Other"));
	other->Resize(3);
	other->AddStackToIndex(0, Make(99, TEXT("Desc_Fuel")));
	other->AddStackToIndex(2, Make(5, TEXT("Desc_Fuel")));
	Items->CopyFromOtherComponent(other);
	EXPECT_TRUE(toldOf({2}));
	EXPECT_EQ(countEmitters(), 2);
	Items->CopyInTheseItemStacks({Make(5, TEXT("Desc_Bolt"))});
	EXPECT_TRUE(toldOf({0}));
	EXPECT_EQ(countEmitters(), 1);
	Items->Empty();
	EXPECT_EQ(countEmitters(), 0);
}

TEST_F(Inventory, RegistersItsRadioactiveItems)
{
	AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(World);
	Items->AddStackToIndex(1, Make(5, TEXT("Desc_Fuel")));
	Items->AddStackToIndex(2, Make(7, TEXT("Desc_Fuel")));
	Items->RemoveAllFromIndex(2);
	// The slot is emptied and filled again within one frame.
	Items->RemoveAllFromIndex(1);
	Items->AddStackToIndex(1, Make(6, TEXT("Desc_Fuel")));
	World.Step();
	const FRadioactiveSource* const source = radioactivity->FindSource(Items);
	ASSERT_TRUE(source);
	ASSERT_EQ(source->Emitters.Num(), 1);
	EXPECT_EQ(source->Emitters[0].Amount, 6);
}

TEST_F(Inventory, TrashAcceptsOnlyDiscardableItems)
{
	EXPECT_EQ(Crate->Trash->AddStack(Make(50, TEXT("Desc_Bolt"))), 50);
	EXPECT_EQ(Crate->Trash->AddStack(Make(50, TEXT("Desc_Fuel"))), 0);
	EXPECT_TRUE(Crate->Trash->IsEmpty());
}

TEST_F(Inventory, MovesStacksToOtherInventories)
{
	UQPInventoryComponent* const other = UQPInventoryLibrary::CreateInventoryComponent(Crate, TEXT("Other"));
	other->Resize(2);
	Items->AddArbitrarySlotSize(0, 500);
	Items->AddStackToIndex(0, Make(300, TEXT("Desc_Bolt")));
	other->AddStackToIndex(1, Make(20, TEXT("Desc_Rod")));

	// A smaller slot takes only what it can hold.
	EXPECT_TRUE(UQPInventoryLibrary::MoveInventoryItem(Items, 0, other, 0));
	EXPECT_EQ(Describe(Items), TEXT("200 Bolt, -, -, -"));
	EXPECT_EQ(Describe(other), TEXT("100 Bolt, 20 Rod"));
	// Two stacks are swapped only if both fit.
	EXPECT_FALSE(UQPInventoryLibrary::MoveInventoryItem(Items, 0, other, 1));
	EXPECT_TRUE(UQPInventoryLibrary::MoveInventoryItem(other, 0, other, 1));
	EXPECT_EQ(Describe(other), TEXT("20 Rod, 100 Bolt"));
	EXPECT_TRUE(UQPInventoryLibrary::GrabAllItemsFromInventory(Items, other));
	EXPECT_EQ(Describe(Items), TEXT("200 Bolt, -, -, -"));
	EXPECT_TRUE(UQPInventoryLibrary::GrabAllItemsFromInventory(other, Items, Load(TEXT("Desc_Rod"))));
	EXPECT_EQ(Describe(Items), TEXT("200 Bolt, 20 Rod, -, -"));

	TArray<FInventoryStack> list = {
		Make(10, TEXT("Desc_Bolt")), Make(5, TEXT("Desc_Rod")), Make(7, TEXT("Desc_Bolt")), Make(1, TEXT("Desc_Bolt"), 1)};
	UQPInventoryLibrary::ConsolidateInventoryItems(list);
	ASSERT_EQ(list.Num(), 3);
	EXPECT_EQ(list[0].NumItems, 17);
	EXPECT_FLOAT_EQ(UQPInventoryLibrary::GetAmountConvertedByForm(1999, EResourceForm::RF_LIQUID), 1.99f);
}

TEST_F(Inventory, CanPayFromTheCentralStorageToo)
{
	AQPCharacterPlayer* const player = World.Spawn<AQPCharacterPlayer>();
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(World);
	const TSubclassOf<UQPItemDescriptor> bolt = Load(TEXT("Desc_Bolt"));
	Items->AddStack(Make(100, TEXT("Desc_Bolt")));
	Items->AddStack(Make(4, TEXT("Desc_Bolt")));
	for (int32 i = 0; i < 4; ++i)
	{
		EXPECT_TRUE(storage->UploadItemFromInventoryToCentralStorage(Items, 0, bolt));
	}
	EXPECT_FALSE(UQPRecipe::IsRecipeAffordable(player, Load(TEXT("Recipe_Frame"))));
	player->GetInventory()->AddStack(Make(1, TEXT("Desc_Bolt")));
	EXPECT_TRUE(UQPRecipe::IsRecipeAffordable(player, Load(TEXT("Recipe_Frame"))));

	EXPECT_EQ(UQPInventoryLibrary::MoveItemFromCentralStorage(FItemAmount(bolt, 3), player->GetInventory()), 3);
	UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(player->GetInventory(), storage, true, bolt, 5);
	EXPECT_TRUE(player->GetInventory()->IsEmpty());
	EXPECT_EQ(storage->GetNumItemsFromCentralStorage(bolt), 0);

	// The central storage holds two stacks of each item. Uploading from an empty slot does nothing.
	const auto uploadAll = [&]
	{
		while (storage->UploadItemFromInventoryToCentralStorage(Items, Items->GetFirstIndexWithItem(), bolt))
		{
		}
	};
	uploadAll();
	EXPECT_EQ(storage->GetNumItemsFromCentralStorage(bolt), 100);
	Items->AddStack(Make(130, TEXT("Desc_Bolt")));
	uploadAll();
	EXPECT_EQ(storage->GetNumItemsFromCentralStorage(bolt), 200);
	EXPECT_EQ(Items->GetNumItems(bolt), 30);
}

TEST_F(Inventory, EquipmentSlotsAcceptAndCycleTheirEquipment)
{
	AQPCharacterPlayer* const player = World.Spawn<AQPCharacterPlayer>();
	UQPInventoryComponentEquipment* const arms =
		CastChecked<UQPInventoryComponentEquipment>(UQPInventoryLibrary::CreateInventoryComponentOfClass(
			player, UQPInventoryComponentEquipment::StaticClass(), TEXT("Arms")));
	arms->SetEquipmentSlotEnum(EEquipmentSlot::ES_ARMS);
	arms->Resize(3);
	EXPECT_EQ(arms->AddStack(Make(1, TEXT("Desc_Hat"))), 0);
	EXPECT_EQ(arms->AddStack(Make(2, TEXT("Desc_Saw"))), 2);

	AQPEquipment* const first = arms->GetStackEquipmentActorAtIdx(0);
	AQPEquipment* const second = arms->GetStackEquipmentActorAtIdx(1);
	ASSERT_TRUE(first && second);
	EXPECT_TRUE(first->IsEquipped() && !second->IsEquipped());
	arms->CycleEquipment(1);
	EXPECT_TRUE(!first->IsEquipped() && second->IsEquipped());
	arms->CycleEquipment(1);
	EXPECT_EQ(arms->GetActiveIndex(), 0);
	arms->AddStack(Make(1, TEXT("Desc_Saw")));
	arms->CycleEquipment(-1);
	EXPECT_EQ(arms->GetActiveIndex(), 2);
	arms->CycleEquipment(1);
	arms->RemoveAllFromIndex(2);

	AQPEquipment* const borrowed = player->SpawnEquipment(Load(TEXT("Equip_Saw")), player);
	arms->SetActiveEquipment(borrowed);
	EXPECT_TRUE(borrowed->IsEquipped() && !first->IsEquipped());
	arms->SetOverrideEquipment(nullptr);
	EXPECT_TRUE(!borrowed->IsEquipped() && first->IsEquipped());

	arms->RemoveAllFromIndex(0);
	EXPECT_EQ(arms->GetActiveIndex(), -1);
	EXPECT_FALSE(IsValid(first));
	EXPECT_TRUE(player->GetActiveEquipments().IsEmpty());

	// Equipment stays in its slot when sorted, and is destroyed with the slot.
	arms->SetActiveIndex(1);
	arms->SortInventory();
	EXPECT_EQ(Describe(arms), TEXT("-, 1 Saw, -"));
	EXPECT_TRUE(second->IsEquipped());
	arms->Resize(1);
	EXPECT_EQ(arms->GetActiveIndex(), -1);
	EXPECT_FALSE(IsValid(second));
	EXPECT_TRUE(player->GetActiveEquipments().IsEmpty());

	// Equipment that is used up one by one stays in the player's hands, even if it has a state.
	arms->AddStack(Make(2, TEXT("Desc_Saws"), 5));
	arms->RemoveFromIndex(0, 1);
	EXPECT_EQ(arms->GetActiveIndex(), 0);
	EXPECT_EQ(player->GetActiveEquipments().Num(), 1);
}

TEST_F(Inventory, IsRestoredFromSaves)
{
	Items->AddStackToIndex(1, Make(40, TEXT("Desc_Bolt")));
	Items->AddStackToIndex(3, Make(1, TEXT("Desc_Rod"), 9));
	Items->AddArbitrarySlotSize(2, 7);
	Items->SetAllowedItemOnIndex(2, Load(TEXT("Desc_Fuel")));
	const TArray<uint8> bytes = SaveObject(Items);

	UQPInventoryComponent* const loaded = UQPInventoryLibrary::CreateInventoryComponent(Crate, TEXT("Loaded"));
	FSaveReader reader(bytes);
	loaded->Serialize(reader);
	EXPECT_FALSE(reader.IsError());
	IQPSaveInterface::Execute_PostLoadGame(loaded, 46, 0);
	EXPECT_EQ(Describe(loaded), TEXT("-, 40 Bolt, -, 1 Rod *"));
	EXPECT_TRUE(loaded->GetStackFromIndex(3).Item.GetItemState().Identical(&Items->GetStackFromIndex(3).Item.GetItemState(), 0));
	EXPECT_EQ(loaded->GetSlotSize(2), 7);
	EXPECT_EQ(loaded->GetAllowedItemOnIndex(2), Load(TEXT("Desc_Fuel")));
	// The save contains the difference to the owner's default size. With another default size, the same three slots are added.
	loaded->SetDefaultSize(3);
	EXPECT_EQ(loaded->GetSizeLinear(), 6);
}

TEST_F(Inventories, AreReplicatedToAllClients)
{
	FNetBench bench({.GameMode = AItemsGameMode::StaticClass()});
	ATestCrate* const crate = bench.Server->SpawnActor<ATestCrate>();
	UQPInventoryComponent* const items = crate->Inventory;
	items->Resize(5);
	FNetMachine& ann = bench.AddClient();
	FNetMachine& ben = bench.AddClient();
	const auto areEqual = [&]
	{
		const ATestCrate* const annsCrate = bench.FindCopy(ann, crate);
		const ATestCrate* const bensCrate = bench.FindCopy(ben, crate);
		const FString expected = Describe(items);
		return annsCrate && bensCrate && Describe(annsCrate->Inventory) == expected && Describe(bensCrate->Inventory) == expected;
	};
	EXPECT_TRUE(bench.StepUntil(areEqual));

	const TFunction<void()> steps[] = {
		[&] { items->AddStack(Make(150, TEXT("Desc_Bolt"))); },
		[&] { items->AddStack(Make(1, TEXT("Desc_Rod"), 3)); },
		[&] { items->SplitStackAtIdx(0, 30); },
		[&] { UQPInventoryLibrary::MoveInventoryItem(items, 3, items, 2); },
		[&] { items->AddStack(Make(1000, TEXT("Desc_Bolt")), true); },
		[&] { items->Remove(Load(TEXT("Desc_Bolt")), 120); },
		[&] { items->SetStateOnIndex(3, FQPDynamicStruct()); },
		[&] { UQPInventoryLibrary::MoveInventoryItem(items, 0, items, 4); },
		[&] { items->SortInventory(); },
		[&] { items->Resize(2); },
		[&] { items->Empty(); },
	};
	for (const TFunction<void()>& step : steps)
	{
		const FString before = Describe(items);
		step();
		EXPECT_NE(Describe(items), before);
		EXPECT_TRUE(bench.StepUntil(areEqual)) << Describe(items) << " / " << Describe(bench.FindCopy(ann, crate)->Inventory);
	}

	// Slot rules are replicated, too, even when the last one is removed.
	UQPInventoryComponent* const copy = bench.FindCopy(ann, crate)->Inventory;
	for (const int32 size : {9, 0})
	{
		items->AddArbitrarySlotSize(1, size);
		EXPECT_TRUE(bench.StepUntil([&] { return copy->GetSlotSize(1, Load(TEXT("Desc_Bolt"))) == (size ? size : 100); }));
	}

	// Listeners on a client are notified of new items. Clients cannot change the inventory themselves.
	int32 changed = INDEX_NONE;
	copy->mNativeSlotChangedDelegate.AddLambda([&](int32 slot) { changed = slot; });
	EXPECT_EQ(copy->AddStack(Make(1, TEXT("Desc_Bolt"))), 0);
	items->CopyInTheseItemStacks({FInventoryStack(), Make(1, TEXT("Desc_Bolt"))});
	EXPECT_TRUE(bench.StepUntil([&] { return changed == 1; }));
	EXPECT_EQ(Describe(copy), TEXT("-, 1 Bolt"));
}

TEST_F(Inventories, EquipmentAndRadiationMatchTheSlotsAfterRandomMoves)
{
	Folder.Write(TEXT("HotTool.json"), R"({ "Desc_HotSaw": { "parent": "Desc_Saw", "mRadioactiveDecay": 3 } })");
	FNetBench bench({.GameMode = AItemsGameMode::StaticClass()});
	FNetMachine& ann = bench.AddClient();
	AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(bench.GetConnection(ann)->PlayerController->GetPawn());
	UQPInventoryComponentEquipment* const arms = body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	UQPInventoryComponent* const pockets = body->GetInventory();
	UQPInventoryComponent* const other = bench.Server->SpawnActor<ATestCrate>()->Inventory;
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(bench.Server.GetWorld());
	const AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(bench.Server);
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, body) != nullptr; }));

	const auto hasRightTools = [](UQPInventoryComponentEquipment* slots)
	{
		bool isRight = true;
		for (int32 slot = 0; slot < slots->GetSizeLinear(); ++slot)
		{
			const AQPEquipment* const tool = slots->GetStackEquipmentActorAtIdx(slot);
			isRight &= IsValid(tool) == !slots->IsIndexEmpty(slot);
			isRight &= (IsValid(tool) && tool->IsEquipped()) == (slot == slots->GetActiveIndex());
		}
		return isRight;
	};
	const auto checkRadiation = [&](UQPInventoryComponent* items)
	{
		int32 expected = 0;
		for (int32 slot = 0; slot < items->GetSizeLinear(); ++slot)
		{
			const FInventoryStack& stack = items->GetStackFromIndex(slot);
			expected += UQPItemDescriptor::IsRadioactive(stack.Item.GetItemClass()) ? stack.NumItems * (slot + 1) : 0;
		}
		int32 found = 0;
		const FRadioactiveSource* const source = radioactivity->FindSource(items);
		for (const FRadioactiveEmitter& emitter : source ? source->Emitters : TArray<FRadioactiveEmitter>())
		{
			found += emitter.Amount * (emitter.ID + 1);
		}
		EXPECT_EQ(expected, found) << items->GetName() << ": " << Describe(items);
	};

	FRandomStream random(7);
	const TCHAR* const names[] = {TEXT("Desc_Saw"), TEXT("Desc_HotSaw"), TEXT("Desc_Fuel"), TEXT("Desc_Bolt")};
	UQPInventoryComponent* const all[] = {arms, pockets, other};
	for (int32 round = 0; round < 300 && !HasFailure(); ++round)
	{
		UQPInventoryComponent* const items = all[random.RandRange(0, 2)];
		UQPInventoryComponent* const target = all[random.RandRange(0, 2)];
		const int32 slot = random.RandRange(0, items->GetSizeLinear() - 1);
		const int32 action = random.RandRange(0, 11);
		switch (action)
		{
		case 0:
			items->Resize(random.RandRange(2, 5));
			break;
		case 1:
			items->SortInventory();
			break;
		case 2:
			items->RemoveAllFromIndex(slot);
			break;
		case 3:
			items->SplitStackAtIdx(slot, 2);
			break;
		case 4:
			storage->UploadItemFromInventoryToCentralStorage(items, slot, items->GetStackFromIndex(slot).Item.GetItemClass());
			break;
		case 5:
			other->CopyFromOtherComponent(pockets);
			break;
		case 6:
			arms->CopyInTheseItemStacks({Make(1, names[random.RandRange(0, 1)]), FInventoryStack()});
			break;
		case 7:
			arms->CycleEquipment(1);
			break;
		case 8:
		case 9:
			UQPInventoryLibrary::MoveInventoryItem(items, slot, target, random.RandRange(0, target->GetSizeLinear() - 1));
			break;
		default:
			items->AddStack(Make(random.RandRange(1, 5), names[random.RandRange(0, 3)]), true);
		}
		SCOPED_TRACE(FString::Printf(TEXT("round %d, action %d"), round, action));
		bench.Step();
		EXPECT_TRUE(hasRightTools(arms)) << Describe(arms) << ", active: " << arms->GetActiveIndex();
		for (UQPInventoryComponent* const each : all)
		{
			checkRadiation(each);
		}
		if (round % 20 == 0)
		{
			UQPInventoryComponentEquipment* const copy = bench.FindCopy(ann, arms);
			EXPECT_TRUE(bench.StepUntil(
				[&]
				{
					return Describe(copy) == Describe(arms) && Describe(bench.FindCopy(ann, pockets)) == Describe(pockets) &&
						   hasRightTools(copy);
				},
				2))
				<< Describe(copy) << " / " << Describe(arms);
		}
	}
}
