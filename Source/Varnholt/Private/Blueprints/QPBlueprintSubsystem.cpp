#include "Blueprints/QPBlueprintSubsystem.h"

#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintRemoteCallObject.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerState.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Items/QPBuildDescriptor.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Saving/QPSaveSession.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBlueprintSubsystem::AQPBlueprintSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickGroup = TG_DuringPhysics;
}

AQPBlueprintSubsystem* AQPBlueprintSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetBlueprintSubsystem() : nullptr;
}

AQPBlueprintSubsystem* AQPBlueprintSubsystem::GetBlueprintSubsystem(const UObject* worldContext)
{
	return worldContext ? Get(worldContext->GetWorld()) : nullptr;
}

void AQPBlueprintSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_CONDITION(AQPBlueprintSubsystem, mHostID, COND_InitialOnly);
	DOREPLIFETIME_WITH_PARAMS(AQPBlueprintSubsystem, mBlueprintCategoryRecords, pushed);
	DOREPLIFETIME(AQPBlueprintSubsystem, mServerManifest);
}

void AQPBlueprintSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		const UQPSaveSession* const session = UQPSaveSession::Get(GetWorld());
		mHostID = session ? session->GetSaveIdentifier() : FString();
		CreateNamedFolder();
		mSessionPath = GetSessionBlueprintPath();
		if (!mHostID.IsEmpty())
		{
			TakeOverCopies();
		}
		if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
		{
			gameState->OnSessionNameChanged.AddUniqueDynamic(this, &AQPBlueprintSubsystem::OnSessionNameChanged);
		}
	}
	Init();
}

void AQPBlueprintSubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	FinishWriting();
	ClearBlueprintWorld();
	if (mBlueprintWorld)
	{
		mBlueprintWorld->DestroyWorld(false);
		mBlueprintWorld = nullptr;
	}
	Super::EndPlay(reason);
}

void AQPBlueprintSubsystem::Init()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!HasAuthority() && !(gameState && gameState->AreClientSubsystemsValid()))
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPBlueprintSubsystem::Init);
		return;
	}
	AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(GetWorld());
	if (icons && !icons->IsInitialized())
	{
		icons->mOnDatabaseAvailable.AddUniqueDynamic(this, &AQPBlueprintSubsystem::OnIconsAvailable);
	}
	if (!HasAuthority())
	{
		MakeRoomForCopies();
	}
	RefreshBlueprintsAndDescriptors();
	if (!HasAuthority())
	{
		GenerateClientServerManifestDiff(true);
	}
	mHasInitialized = true;
}

void AQPBlueprintSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (!mHasInitialized)
	{
		return;
	}
	UpdateCategoryRecords();
	SendPendingRecords(dt);
	RefreshBlueprintRecipeRequirements(dt);
	TickBuildEffects(dt);
	HasAuthority() ? RemoveStaleRawData() : TickDownload(dt);
}

// Stored blueprints

void AQPBlueprintSubsystem::GetBlueprintDescriptors(TArray<UQPBlueprintDescriptor*>& out_descriptors, UObject* worldContext)
{
	const AQPBlueprintSubsystem* const blueprints = GetBlueprintSubsystem(worldContext);
	out_descriptors.Reset();
	if (blueprints)
	{
		out_descriptors.Append(blueprints->mAllBlueprintDescriptors);
	}
}

UQPBlueprintDescriptor* AQPBlueprintSubsystem::GetBlueprintDescriptorByName(const FString& name) const
{
	return mDescriptorsByName.FindRef(name);
}

bool AQPBlueprintSubsystem::IsStored(const UQPBlueprintDescriptor* descriptor) const
{
	return descriptor && GetBlueprintDescriptorByName(descriptor->GetBlueprintNameAsString()) == descriptor;
}

void AQPBlueprintSubsystem::RefreshBlueprintsAndDescriptors()
{
	EnumerateBlueprints();
	for (UQPBlueprintDescriptor* const descriptor : TArray<TObjectPtr<UQPBlueprintDescriptor>>(mAllBlueprintDescriptors))
	{
		if (!mCachedHeaders.Contains(descriptor->GetBlueprintNameAsString()))
		{
			RemoveBlueprintDescriptor(descriptor);
		}
	}
	TArray<UQPBlueprintDescriptor*> added;
	for (const auto& [name, header] : mCachedHeaders)
	{
		if (UQPBlueprintDescriptor* const known = GetBlueprintDescriptorByName(name))
		{
			known->InitializeHeaderInfo(header);
		}
		else if (HasAuthority() || mServerManifest.Find(name))
		{
			added.Add(CreateBlueprintDescriptor(ReadBlueprintConfig(name), header));
		}
	}
	CreateBlueprintCategoriesFromRecords();
	for (UQPBlueprintDescriptor* const descriptor : added)
	{
		OnBlueprintDescriptorUpdated.Broadcast(descriptor);
	}
}

UQPBlueprintDescriptor* AQPBlueprintSubsystem::CreateBlueprintDescriptor(
	const FBlueprintRecord& record, const FBlueprintHeader& header)
{
	UQPBlueprintDescriptor* const descriptor = NewObject<UQPBlueprintDescriptor>(this);
	descriptor->InitializeData(record);
	descriptor->InitializeHeaderInfo(header);
	descriptor->SetRecipeRequirementsAreMet(AreRecipeRequirementsMetForBlueprint(header));
	mAllBlueprintDescriptors.Add(descriptor);
	mDescriptorsByName.Add(record.BlueprintName, descriptor);
	return descriptor;
}

UQPBlueprintDescriptor* AQPBlueprintSubsystem::StoreBlueprintDescriptor(
	const FBlueprintRecord& record, const FBlueprintHeader& header)
{
	FBlueprintRecord stored = record;
	stored.BlueprintName = header.BlueprintName;
	mCachedHeaders.Add(header.BlueprintName, header);
	UQPBlueprintDescriptor* descriptor = GetBlueprintDescriptorByName(header.BlueprintName);
	const bool isNew = !descriptor;
	if (isNew)
	{
		descriptor = CreateBlueprintDescriptor(stored, header);
	}
	else
	{
		descriptor->InitializeHeaderInfo(header);
		descriptor->SetRecipeRequirementsAreMet(AreRecipeRequirementsMetForBlueprint(header));
	}
	if (!HasAuthority())
	{
		descriptor->InitializeData(stored);
		if (isNew)
		{
			// Creates the categories again from the server's records, so that they contain the new blueprint.
			CreateBlueprintCategoriesFromRecords();
		}
		OnBlueprintDescriptorUpdated.Broadcast(descriptor);
		return descriptor;
	}
	UQPBlueprintCategory* category;
	UQPBlueprintSubCategory* subCategory;
	GetBlueprintCategoryAndSubCategoryForDescriptor(descriptor, category, subCategory);
	UQPBlueprintSubCategory* const wanted = FindPresentSubCategory(record.SubCategory);
	if (subCategory != wanted)
	{
		if (subCategory)
		{
			subCategory->RemoveBlueprintDescriptor(descriptor);
		}
		wanted->InsertBlueprintDescriptor(descriptor, record.Priority);
		mRecordDataIsDirty = true;
	}
	if (isNew)
	{
		OnBlueprintDescriptorUpdated.Broadcast(descriptor);
	}
	else
	{
		descriptor->UpdateData(stored);
	}
	return descriptor;
}

void AQPBlueprintSubsystem::RemoveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor)
{
	const FString name = descriptor->GetBlueprintNameAsString();
	mAllBlueprintDescriptors.Remove(descriptor);
	mDescriptorsByName.Remove(name);
	mCachedHeaders.Remove(name);
	mBlueprintRecordsPendingNetSend.RemoveAll([&](const FBlueprintRecord& record) { return record.BlueprintName == name; });
	for (UQPBlueprintCategory* const category : mAllBlueprintCategories)
	{
		for (UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			mRecordDataIsDirty |= subCategory->RemoveBlueprintDescriptor(descriptor);
		}
	}
	if (mActiveBlueprintDescriptor == descriptor)
	{
		mActiveBlueprintDescriptor = nullptr;
	}
	OnBlueprintDescriptorUpdated.Broadcast(descriptor);
}

bool AQPBlueprintSubsystem::DeleteBlueprintDescriptor(UQPBlueprintDescriptor* descriptor)
{
	if (!descriptor)
	{
		return false;
	}
	const FString name = descriptor->GetBlueprintNameAsString();
	if (HasAuthority())
	{
		Multicast_DeleteBlueprintDescriptor(name);
	}
	else if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBlueprintRemoteCallObject>(GetWorld()))
	{
		calls->Server_DeleteBlueprintDescriptor(name);
	}
	return true;
}

void AQPBlueprintSubsystem::Multicast_DeleteBlueprintDescriptor_Implementation(const FString& blueprintName)
{
	UQPBlueprintDescriptor* const descriptor = GetBlueprintDescriptorByName(blueprintName);
	if (!descriptor)
	{
		return;
	}
	const FString name = descriptor->GetBlueprintNameAsString();
	DeleteBlueprintFiles(name);
	RemoveBlueprintDescriptor(descriptor);
	if (!HasAuthority())
	{
		// Downloads the blueprint again if another player has saved one with this name in the meantime.
		GenerateClientServerManifestDiff();
	}
	else
	{
		// Removes the shortcuts to the blueprint from the hotbars of all players.
		const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
		for (APlayerState* const player : gameState->PlayerArray)
		{
			if (AQPPlayerState* const anybody = Cast<AQPPlayerState>(player))
			{
				// One call is enough, because the server then notifies all players.
				anybody->Server_OnBlueprintRemoved(name);
				break;
			}
		}
	}
}

// Changes of blueprint records

void AQPBlueprintSubsystem::NotifyBlueprintDescriptorUpdated(UQPBlueprintDescriptor* descriptor)
{
	OnBlueprintDescriptorUpdated.Broadcast(descriptor);
	const FBlueprintRecord record = descriptor->GetDescriptorAsRecord();
	mBlueprintRecordsPendingNetSend.RemoveAll(
		[&](const FBlueprintRecord& older) { return older.BlueprintName == record.BlueprintName; });
	mBlueprintRecordsPendingNetSend.Add(record);
	if (HasAuthority())
	{
		WriteBlueprintConfigToDisk(record);
	}
}

void AQPBlueprintSubsystem::SendPendingRecords(float dt)
{
	// Minimum seconds between two messages. Otherwise, dragging a color slider would send a message in each frame.
	constexpr float Interval = 0.1f;
	// Limits for long descriptions. Otherwise, a client who changes many of them would fill the slow connections of other players.
	constexpr int32 MaxLength = FBlueprintRecord::MaxDescriptionLength;
	constexpr float CharactersPerSecond = 20000.f;
	mTimeToNextRecordSend -= dt;
	if (mBlueprintRecordsPendingNetSend.IsEmpty() || mTimeToNextRecordSend > 0)
	{
		return;
	}
	int32 count = 0;
	int32 length = 0;
	while (count < mBlueprintRecordsPendingNetSend.Num() && length < MaxLength)
	{
		const FBlueprintRecord& record = mBlueprintRecordsPendingNetSend[count++];
		length += record.BlueprintName.Len() + record.BlueprintDescription.Len() + record.IconID.IconLibrary.ToString().Len();
	}
	const TArray<FBlueprintRecord> records(mBlueprintRecordsPendingNetSend.GetData(), count);
	mBlueprintRecordsPendingNetSend.RemoveAt(0, count);
	mTimeToNextRecordSend = FMath::Max(Interval, float(length) / CharactersPerSecond);
	if (HasAuthority())
	{
		Multicast_BroadcastBlueprintRecordChanges(records);
	}
	else if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPBlueprintRemoteCallObject>(GetWorld()))
	{
		calls->Server_SetBlueprintRecordData(records);
	}
}

void AQPBlueprintSubsystem::Multicast_BroadcastBlueprintRecordChanges_Implementation(const TArray<FBlueprintRecord>& records)
{
	if (HasAuthority())
	{
		return;
	}
	for (FBlueprintRecord record : records)
	{
		if (UQPBlueprintDescriptor* const descriptor = GetBlueprintDescriptorByName(record.BlueprintName))
		{
			// Names are not case-sensitive. Keeps the capitalization of the local file name.
			record.BlueprintName = descriptor->GetBlueprintNameAsString();
			descriptor->InitializeData(record);
			WriteBlueprintConfigToDisk(descriptor->GetDescriptorAsRecord());
			OnBlueprintDescriptorUpdated.Broadcast(descriptor);
		}
	}
}

// Selected blueprint, and the recipes that blueprints require

void AQPBlueprintSubsystem::SetActiveBlueprintHologramDescriptor(UQPBlueprintDescriptor* descriptor)
{
	const bool isKnown = descriptor && descriptor->GetRecipeRequirementsAreMet();
	UE_CLOG(descriptor && !isKnown, LogFactoryBlueprint, Warning, TEXT("Cannot load blueprint, missing Recipe Requirements!"));
	mActiveBlueprintDescriptor = isKnown ? descriptor : nullptr;
}

bool AQPBlueprintSubsystem::AreRecipeRequirementsMetForBlueprint(const FBlueprintHeader& header) const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	const auto isIgnored = [this](TSubclassOf<UQPRecipe> recipe)
	{
		if (!UQPRecipe::HasAnyProducers(recipe))
		{
			// Recipes without a producer, such as switch levers and platform tracks, are built together with other buildings.
			return true;
		}
		for (const FItemAmount& product : UQPRecipe::GetProducts(recipe))
		{
			const TSubclassOf<UQPBuildDescriptor> thing(product.ItemClass.Get());
			const UClass* const type = thing ? UQPBuildDescriptor::GetBuildClass(thing).Get() : nullptr;
			if (type && mIgnoreRecipeRequirements.ContainsByPredicate(
							[type](const TSubclassOf<AQPBuildable>& ignored) { return ignored && type->IsChildOf(ignored); }))
			{
				return true;
			}
		}
		return false;
	};
	// Null stands for a recipe that no longer exists. Nobody could ever unlock it, so it is ignored.
	return !recipes || !header.Recipes.ContainsByPredicate([&](const TSubclassOf<UQPRecipe>& recipe)
						   { return recipe && !recipes->IsRecipeAvailable(recipe) && !isIgnored(recipe); });
}

void AQPBlueprintSubsystem::RefreshBlueprintRecipeRequirements(float dt)
{
	constexpr float Period = 2;
	const int32 count = mAllBlueprintDescriptors.Num();
	mNumDueRecipeChecks = FMath::Min(mNumDueRecipeChecks + float(count) * dt / Period, float(count));
	for (; mNumDueRecipeChecks >= 1; --mNumDueRecipeChecks)
	{
		mNextRecipeCheck = (mNextRecipeCheck + 1) % count;
		UQPBlueprintDescriptor& descriptor = *mAllBlueprintDescriptors[mNextRecipeCheck];
		if (const FBlueprintHeader* const header = GetHeaderByName(descriptor.GetBlueprintNameAsString()))
		{
			descriptor.SetRecipeRequirementsAreMet(AreRecipeRequirementsMetForBlueprint(*header));
		}
	}
}

// Blueprint designers

void AQPBlueprintSubsystem::FindDesignersNear(const FVector& location, double distance, TArray<AActor*>& inout_actors) const
{
	for (const TObjectPtr<AQPBuildableBlueprintDesigner>& designer : mAllBlueprintDesigners)
	{
		if (IsValid(designer.Get()) &&
			FVector::Dist(designer->GetActorLocation(), location) < distance + designer->GetBlueprintDesignerSize().Size())
		{
			inout_actors.AddUnique(designer);
		}
	}
}

AQPBuildableBlueprintDesigner* AQPBlueprintSubsystem::IsLocationInsideABlueprintDesigner(const FVector& location) const
{
	for (const TObjectPtr<AQPBuildableBlueprintDesigner>& designer : mAllBlueprintDesigners)
	{
		if (IsValid(designer.Get()) && designer->IsLocationInsideDesigner(location))
		{
			return designer;
		}
	}
	return nullptr;
}

bool AQPBlueprintSubsystem::IsAllowedInBlueprintDesigner(const UClass* buildClass) const
{
	return buildClass && buildClass->IsChildOf<AQPBuildable>() &&
		   !mBlacklistedDesignerBuildables.ContainsByPredicate(
			   [buildClass](const TSubclassOf<AQPBuildable>& banned) { return banned && buildClass->IsChildOf(banned); });
}
