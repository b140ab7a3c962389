// Commands at the terminal of a blueprint designer: save, load and clear

#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "VarnholtLog.h"

static AQPCharacterPlayer* GetBody(const AQPPlayerController* controller)
{
	return Cast<AQPCharacterPlayer>(controller->GetControlledCharacter());
}

UQPBlueprintDescriptor* AQPBuildableBlueprintDesigner::GetCurrentDescriptor() const
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	return blueprints && IsEdittingExistingBlueprint()
			   ? blueprints->GetBlueprintDescriptorByName(mCurrentRecordData.BlueprintName)
			   : nullptr;
}

FBlueprintRecord AQPBuildableBlueprintDesigner::GetCurrentBlueprintRecord() const
{
	const UQPBlueprintDescriptor* const descriptor = GetCurrentDescriptor();
	if (!descriptor)
	{
		return mCurrentRecordData;
	}
	// Uses the descriptor, because mCurrentRecordData may be outdated. The descriptor's record lacks the category, which is added below.
	FBlueprintRecord record = descriptor->GetDescriptorAsRecord();
	UQPBlueprintCategory* category = nullptr;
	UQPBlueprintSubCategory* subCategory = nullptr;
	AQPBlueprintSubsystem::Get(GetWorld())->GetBlueprintCategoryAndSubCategoryForDescriptor(descriptor, category, subCategory);
	record.Category = category;
	record.SubCategory = subCategory;
	return record;
}

void AQPBuildableBlueprintDesigner::SetCurrentRecord(const UQPBlueprintDescriptor* descriptor)
{
	mCurrentRecordData = descriptor ? descriptor->GetDescriptorAsRecord() : FBlueprintRecord();
	MarkChanged(mCurrentRecordData);
	OnRep_RecordData();
}

void AQPBuildableBlueprintDesigner::OnRep_RecordData()
{
	OnRecordDataChanged.Broadcast(GetCurrentBlueprintRecord());
}

/** Converts a category to a record that can be sent. Each computer has its own category objects. */
template <typename RecordType, typename CategoryType>
static RecordType Describe(const CategoryType* category, FString RecordType::*name)
{
	RecordType record;
	record.IsUndefined = !category || category->IsUndefined();
	if (category)
	{
		record.*name = category->GetCategoryNameFromInstanceAsString();
		record.MenuPriority = category->GetMenuPriorityFromInstance();
	}
	return record;
}

void AQPBuildableBlueprintDesigner::SaveBlueprint(FBlueprintRecord record, AQPPlayerController* controller)
{
	if (!controller)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to Save Blueprint, Invalid player controller"));
		return;
	}
	record.BlueprintName = AQPBlueprintSubsystem::SanitizeBlueprintFileName(record.BlueprintName);
	if (!HasAuthority())
	{
		if (auto* const calls = controller->GetRemoteCallObjectOfClass<UQPBlueprintRemoteCallObject>())
		{
			calls->Server_SaveBlueprintInDesigner(this, record,
				Describe(record.Category.Get(), &FBlueprintCategoryRecord::CategoryName),
				Describe(record.SubCategory.Get(), &FBlueprintSubCategoryRecord::SubCategoryName));
		}
		return;
	}
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints)
	{
		return;
	}
	const auto tell = [controller](const TCHAR* problem)
	{ AQPChatManager::TellPlayer(controller, FText::FromStringTable(TEXT("Menus_UI"), problem).ToString()); };
	if (!controller->IsLocalController() && !blueprints->HasRoomForGuests(record.BlueprintName))
	{
		tell(TEXT("Blueprints/Warnings/Save/NoRoomForGuests"));
		return;
	}
	TArray<AQPBuildable*> buildables;
	TArray<AQPBlueprintProxy*> proxies;
	for (AQPBuildable* const buildable : mBuildables)
	{
		if (IsStillThere(buildable))
		{
			buildables.Add(buildable);
			// Clears the references to the blueprint proxy and the designer while saving, because the saved copies must not contain them.
			proxies.Add(buildable->GetBlueprintProxy());
			buildable->SetBlueprintProxy(nullptr);
			buildable->mBlueprintDesigner = nullptr;
		}
	}
	UE_LOG(LogGame, Log, TEXT("Saving %i buildables in blueprinter"), buildables.Num());
	const UQPBlueprintDescriptor* const stored = blueprints->GetBlueprintDescriptorByName(record.BlueprintName);
	if (buildables.IsEmpty() && stored && !stored->GetCost().IsEmpty())
	{
		// Keeps the stored buildings. The designer was cleared before the server received this call, which came from a client.
		tell(TEXT("Blueprints/Warnings/Save/Cleared"));
		return;
	}
	FTransform origin;
	GetOffsetTransform(origin);
	const FBlueprintHeader header = blueprints->WriteBlueprintToArchive(record, origin, buildables, mDimensions);
	for (int32 index = 0; index < buildables.Num(); ++index)
	{
		buildables[index]->SetBlueprintProxy(proxies[index]);
		buildables[index]->mBlueprintDesigner = this;
	}
	if (header.IsValid())
	{
		SetCurrentRecord(blueprints->StoreBlueprintDescriptor(record, header));
	}
	else
	{
		tell(TEXT("Blueprints/Warnings/Save/CantWriteFileToDisk"));
	}
}

EBlueprintDesignerLoadResult AQPBuildableBlueprintDesigner::LoadBlueprintIntoDesigner(
	UQPBlueprintDescriptor* descriptor, AQPPlayerController* controller)
{
	const auto fail = [](const TCHAR* why, EBlueprintDesignerLoadResult result)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("%s"), why);
		return result;
	};
	if (!controller)
	{
		return fail(
			TEXT("Failed to Load Blueprint into Designer! Invalid Controller."), EBlueprintDesignerLoadResult::BDLR_Undefined);
	}
	if (!descriptor)
	{
		return fail(
			TEXT("Failed to Load Blueprint into Designer! Nullptr."), EBlueprintDesignerLoadResult::BDLR_InvalidDescriptor);
	}
	if (!descriptor->GetRecipeRequirementsAreMet())
	{
		return fail(TEXT("Failed to Load Blueprint into Designer! Missing Recipe requirements."),
			EBlueprintDesignerLoadResult::BDLR_MissingRecipes);
	}
	const FString name = descriptor->GetBlueprintNameAsString();
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	const FBlueprintHeader* const header =
		blueprints && blueprints->IsStored(descriptor) ? blueprints->GetHeaderByName(name) : nullptr;
	if (!header)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to find blueprint header for %s "), *name);
		return EBlueprintDesignerLoadResult::BDLR_MissingFile;
	}
	if (header->Dimensions != mDimensions)
	{
		return fail(
			TEXT("Dimensions Mismatch between blueprint and designer! "), EBlueprintDesignerLoadResult::BDLR_IncorrectDimensions);
	}
	AQPCharacterPlayer* const character = GetBody(controller);
	const UQPInventoryComponent* const pockets = character ? character->GetInventory() : nullptr;
	if (!pockets)
	{
		return fail(TEXT("Failed to find inventory for player! "), EBlueprintDesignerLoadResult::BDLR_CannotAfford);
	}
	if (!CanAffordToLoad(descriptor, pockets))
	{
		UE_LOG(LogFactoryBlueprint, Log, TEXT("Cannot Afford Blueprint"));
		return EBlueprintDesignerLoadResult::BDLR_CannotAfford;
	}
	if (!HasAuthority())
	{
		if (auto* const calls = controller->GetRemoteCallObjectOfClass<UQPBlueprintRemoteCallObject>())
		{
			calls->Server_LoadBlueprintInDesigner(this, name);
		}
		return EBlueprintDesignerLoadResult::BDLR_Success;
	}
	// Reads the file before the designer is emptied, so that the current contents remain if the file is damaged.
	if (!blueprints->ReadBlueprintFromDisc(name))
	{
		return EBlueprintDesignerLoadResult::BDLR_MissingFile;
	}
	DismantleCurrentBuildables(controller);
	FTransform origin;
	GetOffsetTransform(origin);
	TArray<AQPBuildable*> buildables;
	blueprints->LoadStoredBlueprint(descriptor, origin, buildables, false, this, character);
	if (!buildables.IsEmpty())
	{
		RemoveCostToLoad(descriptor, character);
	}
	for (AQPBuildable* const buildable : buildables)
	{
		mBuildables.AddUnique(buildable);
	}
	SetCurrentRecord(descriptor);
	RecalculateBlueprintCost();
	return EBlueprintDesignerLoadResult::BDLR_Success;
}

bool AQPBuildableBlueprintDesigner::CanAffordToLoad(
	const UQPBlueprintDescriptor* descriptor, const UQPInventoryComponent* inventory) const
{
	const UQPInventoryComponent* const container = GetStorageInventory();
	const AQPCentralStorageSubsystem* const central = AQPCentralStorageSubsystem::Get(GetWorld());
	const auto isMissing = [&](const FItemAmount& item)
	{
		const int32 available = inventory->GetNumItems(item.ItemClass) +
								(container ? container->GetNumItems(item.ItemClass) : 0) +
								(central ? central->GetNumItemsFromCentralStorage(item.ItemClass) : 0);
		return item.Amount > 0 && available < item.Amount;
	};
	return inventory->GetNoBuildCost() || !descriptor->GetCost().ContainsByPredicate(isMissing);
}

void AQPBuildableBlueprintDesigner::RemoveCostToLoad(const UQPBlueprintDescriptor* descriptor, AQPCharacterPlayer* character)
{
	UQPInventoryComponent* const pockets = character->GetInventory();
	if (!HasAuthority() || !pockets || pockets->GetNoBuildCost())
	{
		return;
	}
	UQPInventoryComponent* const container = GetStorageInventory();
	const AQPPlayerState* const playerState = character->GetControllingPlayerState();
	for (const FItemAmount& item : descriptor->GetCost())
	{
		const int32 fromContainer =
			container && item.Amount > 0 ? FMath::Min(container->GetNumItems(item.ItemClass), item.Amount) : 0;
		if (fromContainer > 0)
		{
			container->Remove(item.ItemClass, fromContainer);
		}
		if (item.Amount > fromContainer)
		{
			UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(pockets, AQPCentralStorageSubsystem::Get(GetWorld()),
				playerState && playerState->GetTakeFromInventoryBeforeCentralStorage(), item.ItemClass,
				item.Amount - fromContainer);
		}
	}
}

void AQPBuildableBlueprintDesigner::DismantleCurrentBuildables(AQPPlayerController* controller)
{
	if (!controller)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Failed to dismantle, invalid player controller"));
		return;
	}
	if (!HasAuthority())
	{
		if (auto* const calls = controller->GetRemoteCallObjectOfClass<UQPBlueprintRemoteCallObject>())
		{
			calls->Server_ClearBlueprintDesigner(this);
		}
		return;
	}
	const AQPCharacterPlayer* const character = GetBody(controller);
	UQPInventoryComponent* const pockets = character ? character->GetInventory() : nullptr;
	if (!pockets)
	{
		return;
	}
	mIsDismantlingAll = true;
	TArray<FInventoryStack> refunds;
	GetCurrentBuildablesDismantleRefund(refunds, pockets->GetNoBuildCost());
	TArray<AActor*> going = TArray<AActor*>(mBuildables);
	FDismantleHelpers::AddChildren(going);
	for (AActor* const actor : going)
	{
		if (AQPBuildable* const building = Cast<AQPBuildable>(actor))
		{
			building->SetMarkedForDismantle();
		}
	}
	for (AActor* const actor : going)
	{
		if (FDismantleHelpers::IsDismantleable(actor))
		{
			Execute_Dismantle(actor);
		}
	}
	mBuildables.Reset();
	MarkChanged(mBuildables);
	mIsDismantlingAll = false;
	for (UQPInventoryComponent* const inventory : {GetStorageInventory(), pockets})
	{
		UQPInventoryLibrary::AddWhatFits(inventory, refunds);
	}
	if (!refunds.IsEmpty())
	{
		FDismantleHelpers::DropRefundOnGroundNoActor(GetWorld(), mRefundLocationComponent->GetComponentLocation(), this, refunds);
	}
	SetCurrentRecord(nullptr);
	RecalculateBlueprintCost();
}
