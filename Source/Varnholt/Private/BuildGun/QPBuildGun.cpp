#include "BuildGun/QPBuildGun.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGunState.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Components/SceneComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/BuildingQueries.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerState.h"
#include "ProxmeshInstanceHandle.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipeManager.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPBuildGun::AQPBuildGun()
	: mMenuStateClass(UQPBuildGunState::StaticClass())
	, mBuildStateClass(UQPBuildGunStateBuild::StaticClass())
	, mDismantleStateClass(UQPBuildGunStateDismantle::StaticClass())
	, mPaintStateClass(UQPBuildGunStatePaint::StaticClass())
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mArmAnimation = EArmEquipment::AE_BuildGun;
}

void AQPBuildGun::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildGun, mStates);
	// Not sent to the owner, who chooses the mode. A late update would undo the owner's next choice.
	DOREPLIFETIME_CONDITION(AQPBuildGun, mCurrentBuildGunMode, COND_SkipOwner);
}

void AQPBuildGun::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		CreateBuildGunState(EBuildGunState::BGS_MENU, mMenuStateClass, TEXT("MenuState"));
		CreateBuildGunState(EBuildGunState::BGS_BUILD, mBuildStateClass, TEXT("BuildState"));
		CreateBuildGunState(EBuildGunState::BGS_DISMANTLE, mDismantleStateClass, TEXT("DismantleState"));
		CreateBuildGunState(EBuildGunState::BGS_PAINT, mPaintStateClass, TEXT("PaintState"));
	}
}

void AQPBuildGun::CreateBuildGunState(EBuildGunState state, TSubclassOf<UQPBuildGunState> stateClass, const TCHAR* name)
{
	if (!stateClass)
	{
		UE_LOG(LogBuildGun, Error, TEXT("%s has no class for its %s"), *GetClass()->GetPathName(), name);
		return;
	}
	UQPBuildGunState* const created =
		NewObject<UQPBuildGunState>(this, stateClass.Get(), *FString::Printf(TEXT("%s_%s"), *GetName(), name));
	AddReplicatedSubObject(created);
	mStates[uint8(state)] = created;
}

TSubclassOf<UQPItemDescriptor> AQPBuildGun::GetRecipeProducerItemDescriptor_Implementation(UObject*) const
{
	return mBuildGunEquipmentDescriptor.LoadSynchronous();
}

UQPInventoryComponent* AQPBuildGun::GetInventory() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character ? character->GetInventory() : nullptr;
}

// Equipping

void AQPBuildGun::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	UE_LOG(LogBuildGun, Log, TEXT("(%s) %s::Equip"), ToString(GetNetMode()), *GetName());
	if (!IsLocalInstigator())
	{
		return;
	}
	const EBuildGunState entry = Exchange(mPendingEntryState, EBuildGunState::BGS_NONE);
	if (entry != EBuildGunState::BGS_NONE)
	{
		UE_LOG(LogBuildGun, Log, TEXT("(%s) %s::Equip goto pending entry state"), ToString(GetNetMode()), *GetName());
	}
	GotoState(entry != EBuildGunState::BGS_NONE ? entry : EBuildGunState::BGS_MENU);
	UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(GetBuildGunStateFor(EBuildGunState::BGS_BUILD));
	if (build && !mHasHookedUpUserSettings)
	{
		build->HookUpUserSettings();
		mHasHookedUpUserSettings = true;
	}
}

void AQPBuildGun::UnEquip()
{
	UE_LOG(LogBuildGun, Log, TEXT("(%s) %s::UnEquip"), ToString(GetNetMode()), *GetName());
	GotoStateInternal(EBuildGunState::BGS_NONE);
	mMenuStateSection = EMenuStateSection::MSS_NONE;
	Super::UnEquip();
}

void AQPBuildGun::Tick(float deltaTime)
{
	Super::Tick(deltaTime);
	if (!IsEquipped())
	{
		return;
	}
	TraceForBuilding(GetInstigator(), mHitResult);
	if (mModeSelectHoldTime >= 0)
	{
		if (!mIsWaitingForSelectionUI && mModeSelectHoldTime >= mBuildModeSelectHoldDownDurationForUI)
		{
			mIsWaitingForSelectionUI = true;
			ShowBuildGunModeSelectUI();
		}
		mModeSelectHoldTime += deltaTime;
	}
	if (!IsValid(mCurrentState.Get()))
	{
		return;
	}
	mCurrentState->TickState(deltaTime);
	if (IsLocalInstigator() && IsValid(mCurrentState.Get()) && mCurrentState->HasBuildGunDelay())
	{
		if (!mCurrentState->CanBeginBuildGunDelay())
		{
			mCurrentState->ResetBuildGunDelay();
		}
		if (mCurrentState->BuildGunDelayIsComplete())
		{
			mCurrentState->ResetBuildGunDelay();
			FirePrimary();
		}
	}
}

// States

void AQPBuildGun::GotoState(EBuildGunState state)
{
	if (!HasAuthority())
	{
		Server_GotoState(state);
	}
	GotoStateInternal(state);
}

void AQPBuildGun::GotoStateInternal(EBuildGunState state)
{
	UE_LOG(LogBuildGun, Log, TEXT("(%s) %s::GotoState, state '%s'."), ToString(GetNetMode()), *GetName(),
		*StaticEnum<EBuildGunState>()->GetNameStringByValue(int64(state)));
	if (state >= EBuildGunState::BGS_MAX)
	{
		return;
	}
	if (!IsEquipped())
	{
		mPendingEntryState = state;
		return;
	}
	if (state == mCurrentStateEnum)
	{
		return;
	}
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->EndState();
		if (input)
		{
			mCurrentState->ClearInputActions(input);
		}
	}
	mPreviousStateEnum = Exchange(mCurrentStateEnum, state);
	mCurrentState = mStates[uint8(state)];
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->BeginState();
		if (input)
		{
			mCurrentState->BindInputActions(input);
		}
	}
	mOnStateChanged.Broadcast(state);
	if (AQPCharacterPlayer* const character = GetInstigatorCharacter())
	{
		character->UpdateHUDCrosshair();
	}
	mIsPrimaryFirePressed = false;
	if (IsValid(mCurrentState.Get()))
	{
		SetCurrentBuildGunMode(mCurrentState->GetInitialBuildGunMode());
	}
}

void AQPBuildGun::SetMenuStateSection(EMenuStateSection section, bool broadcast)
{
	if (Exchange(mMenuStateSection, section) != section && broadcast)
	{
		mOnMenuStateChanged.Broadcast(section);
	}
}

void AQPBuildGun::GotoBuildState(TSubclassOf<UQPRecipe> recipe)
{
	UE_LOG(LogBuildGun, Log, TEXT("(%s) %s::GotoBuildState, recipe is '%s'."), ToString(GetNetMode()), *GetName(),
		recipe ? *UQPRecipe::GetRecipeName(recipe).ToString() : TEXT("none"));
	// A modified client may send any recipe, including one that makes nothing.
	if (!recipe || UQPRecipe::GetProducts(recipe).IsEmpty())
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%s) %s::GotoBuildState failed cause recipe was null."), ToString(GetNetMode()),
			*GetName());
		return;
	}
	GotoStateInternal(EBuildGunState::BGS_BUILD);
	SetMenuStateSection(EMenuStateSection::MSS_BUILD, true);
	UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(GetBuildGunStateFor(EBuildGunState::BGS_BUILD));
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	// Sets the selected blueprint. Not needed on the server for remote players, who send it with Server_SetDesiredBlueprint.
	if (build && blueprints && UQPBuildGunStateBuild::IsBlueprintRecipe(recipe) && (IsLocalInstigator() || !HasAuthority()))
	{
		UQPBlueprintDescriptor* const blueprint = blueprints->GetActiveBlueprintDescriptor();
		build->SetActiveBlueprintDescriptor(blueprint);
		if (blueprint && !HasAuthority())
		{
			Server_SetDesiredBlueprint(blueprint->GetBlueprintNameAsString());
		}
	}
	if (!HasAuthority())
	{
		Server_GotoBuildState(recipe);
	}
	if (build)
	{
		build->SetActiveRecipe(recipe);
	}
}

void AQPBuildGun::SetDesiredBlueprint(const FString& blueprintName)
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	UQPBlueprintDescriptor* const blueprint = blueprints ? blueprints->GetBlueprintDescriptorByName(blueprintName) : nullptr;
	if (!blueprint)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("Failed to resolve blueprint desc with name: %s"), *blueprintName);
	}
	// An unknown name clears the previous blueprint, so that the wrong one is not placed.
	if (UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(GetBuildGunStateFor(EBuildGunState::BGS_BUILD)))
	{
		build->SetActiveBlueprintDescriptor(blueprint);
	}
}

void AQPBuildGun::Server_SetDesiredBlueprint_Implementation(const FString& blueprintName)
{
	SetDesiredBlueprint(blueprintName);
}

bool AQPBuildGun::IsBlueprintDescriptorActive(const UQPBlueprintDescriptor* blueprint) const
{
	const UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(mCurrentState.Get());
	return build && blueprint && build->IsPlacingBlueprint() && build->GetActiveBlueprintDescriptor() == blueprint;
}

void AQPBuildGun::GotoPaintState(TSubclassOf<UQPCustomizationRecipe> customizationRecipe, bool clearAllCustomizations)
{
	if (!HasAuthority())
	{
		Server_GotoPaintState(customizationRecipe);
	}
	GotoStateInternal(EBuildGunState::BGS_PAINT);
	UQPBuildGunStatePaint* const paint = Cast<UQPBuildGunStatePaint>(GetBuildGunStateFor(EBuildGunState::BGS_PAINT));
	if (paint && clearAllCustomizations)
	{
		paint->ClearAllCustomizations();
	}
	SetMenuStateSection(EMenuStateSection::MSS_CUSTOMIZE, true);
	if (paint)
	{
		paint->SetActiveRecipe(customizationRecipe);
	}
}

bool AQPBuildGun::Server_GotoState_Validate(EBuildGunState)
{
	return true;
}

void AQPBuildGun::Server_GotoState_Implementation(EBuildGunState state)
{
	GotoStateInternal(state);
}

bool AQPBuildGun::Server_GotoBuildState_Validate(TSubclassOf<UQPRecipe>)
{
	return true;
}

void AQPBuildGun::Server_GotoBuildState_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	GotoBuildState(recipe);
}

bool AQPBuildGun::Server_GotoPaintState_Validate(TSubclassOf<UQPCustomizationRecipe>)
{
	return true;
}

void AQPBuildGun::Server_GotoPaintState_Implementation(TSubclassOf<UQPCustomizationRecipe> customizationRecipe)
{
	const AQPGameState* const game = AQPGameState::Find(GetWorld());
	if (game && game->IsCustomizerRecipeUnlocked())
	{
		GotoPaintState(customizationRecipe, false);
	}
}

// Build gun modes

void AQPBuildGun::SetCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> mode)
{
	if (!HasAuthority())
	{
		Server_SetCurrentBuildGunMode(mode);
	}
	if (IsLocalInstigator())
	{
		StopModeSelection();
	}
	mCurrentBuildGunMode = mode;
	TellOfBuildGunMode();
}

void AQPBuildGun::Server_SetCurrentBuildGunMode_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> mode)
{
	SetCurrentBuildGunMode(mode);
}

void AQPBuildGun::OnRep_CurrentBuildGunMode()
{
	TellOfBuildGunMode();
}

void AQPBuildGun::TellOfBuildGunMode()
{
	mOnBuildGunModeChanged.Broadcast(mCurrentBuildGunMode);
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->OnBuildGunModeChanged(mCurrentBuildGunMode);
	}
}

void AQPBuildGun::CycleBuildMode(int32 delta)
{
	TArray<TSubclassOf<UQPBuildGunModeDescriptor>> modes;
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->GetSupportedBuildModes(modes);
	}
	const int32 count = modes.Num();
	if (count >= 2)
	{
		SetCurrentBuildGunMode(modes[((modes.Find(mCurrentBuildGunMode) + delta) % count + count) % count]);
	}
}

void AQPBuildGun::StopModeSelection()
{
	mModeSelectHoldTime = -1.f;
	if (Exchange(mIsWaitingForSelectionUI, false))
	{
		CloseBuildGunModeSelectUI();
	}
}

// Player's aim

float AQPBuildGun::GetBuildGunRange() const
{
	const float ofState = IsValid(mCurrentState.Get()) ? mCurrentState->GetBuildGunRangeOverride() : 0.f;
	return ofState > 0 ? ofState : mBuildDistanceMax;
}

FHitResult AQPBuildGun::TraceFrom(
	const APawn& ownerPawn, const FVector& eyes, const FVector& direction, double reach, bool meetsWires) const
{
	FCollisionResponseContainer responses(ECR_Block);
	responses.SetResponse(ClearanceChannel, mAllowRayClearanceHit ? ECR_Block : ECR_Ignore);
	responses.SetResponse(BlueprintProxyChannel, mAllowRayBlueprintProxyHit ? ECR_Block : ECR_Ignore);
	responses.SetResponse(WireChannel, meetsWires ? ECR_Block : ECR_Ignore);
	FCollisionQueryParams params;
	params.AddIgnoredActor(&ownerPawn);
	params.AddIgnoredActor(this);
	FHitResult hit;
	GetWorld()->LineTraceSingleByChannel(
		hit, eyes, eyes + direction * reach, BuildGunChannel, params, FCollisionResponseParams(responses));
	hit.HitObjectHandle = FindActorOf(hit);
	return hit;
}

FHitResult AQPBuildGun::TraceAhead(const APawn* ownerPawn, bool meetsWires) const
{
	if (!ownerPawn)
	{
		return FHitResult();
	}
	FVector eyes = ownerPawn->GetPawnViewLocation();
	FRotator view = ownerPawn->GetBaseAimRotation();
	if (const AController* const controller = ownerPawn->GetController())
	{
		controller->GetPlayerViewPoint(eyes, view);
	}
	return TraceFrom(*ownerPawn, eyes, view.Vector(), GetBuildGunRange(), meetsWires);
}

void AQPBuildGun::TraceForBuilding(APawn* ownerPawn, FHitResult& out_hit) const
{
	out_hit = TraceAhead(ownerPawn, mAllowRayWireMeshHit);
}

void AQPBuildGun::ConvertInstanceAtAim()
{
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(GetWorld());
	const AProxmeshManager* const instances = AProxmeshManager::GetInstanceManager(GetWorld());
	FInstanceHandle handle;
	if (records && instances && mHitResult.GetActor() == records && instances->ResolveHit(mHitResult, handle))
	{
		mHitResult.HitObjectHandle = records->FindOrSpawnBuildableForRuntimeData(handle.GetOwnerClass(), handle.GetOwnerIndex());
	}
}

void AQPBuildGun::TraceForBuildingSample(APawn* ownerPawn, FHitResult& out_hit)
{
	out_hit = TraceAhead(ownerPawn, true);
}

void AQPBuildGun::TryBuildSample()
{
	if (!GetInstigator())
	{
		GetWorld()->GetTimerManager().SetTimerForNextTick(FTimerDelegate::CreateUObject(this, &AQPBuildGun::TryBuildSample));
		return;
	}
	TraceForBuildingSample(GetInstigator(), mHitResult);
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->BuildSamplePressed();
	}
}

bool AQPBuildGun::CouldReach(const FBox& place) const
{
	// Players can select buildings, walk on, and then dismantle them all. Sprinting this far takes half a minute.
	constexpr double WalkingDistance = 30000;
	const AActor* const player = GetOwner();
	const double reach = GetBuildGunRange() + WalkingDistance;
	return player && place.ComputeSquaredDistanceToPoint(player->GetActorLocation()) <= FMath::Square(reach);
}

bool AQPBuildGun::CouldReach(const AActor& actor) const
{
	const FBox box = actor.GetComponentsBoundingBox(true);
	return CouldReach(box.IsValid ? box : FBox(actor.GetActorLocation(), actor.GetActorLocation()));
}

// Recipes and costs

void AQPBuildGun::GetAvailableRecipes(
	TArray<TSubclassOf<UQPRecipe>>& out_recipes, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_customizationRecipes) const
{
	const AQPRecipeManager* const manager = AQPRecipeManager::Get(GetWorld());
	if (!manager)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%s) %s::GetAvailableRecipes could not access a valid game state."),
			ToString(GetNetMode()), *GetName());
		return;
	}
	manager->GetAvailableRecipesForProducer(GetClass(), out_recipes);
	for (int32 index = out_recipes.Num() - 1; index >= 0; --index)
	{
		const TSubclassOf<UQPRecipe> recipe = out_recipes[index];
		if (recipe->IsChildOf<UQPCustomizationRecipe>())
		{
			out_customizationRecipes.Add(recipe.Get());
			out_recipes.RemoveAt(index);
			continue;
		}
		const TArray<FItemAmount> products = UQPRecipe::GetProducts(recipe);
		const int32 amount = products.IsEmpty() ? 0 : products[0].Amount;
		if (products.Num() != 1 || amount != 1)
		{
			UE_LOG(LogBuildGun, Warning,
				TEXT("(%s) %s::GetAvailableRecipes skipped '%s' as product quantity (%i) != 1 or number of producs (%i) != 1."),
				ToString(GetNetMode()), *GetName(), *UQPRecipe::GetRecipeName(recipe).ToString(), amount, products.Num());
			out_recipes.RemoveAt(index);
		}
	}
}

TArray<FItemAmount> AQPBuildGun::GetCostForRecipe(TSubclassOf<UQPRecipe> recipe) const
{
	TArray<FItemAmount> cost;
	if (!recipe)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%s) %s::GetCostForRecipe could not evaluate the cost for nullpeter."),
			ToString(GetNetMode()), *GetName());
		return cost;
	}
	for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe))
	{
		FItemAmount* const same =
			cost.FindByPredicate([&](const FItemAmount& entry) { return entry.ItemClass == ingredient.ItemClass; });
		if (same)
		{
			same->Amount += ingredient.Amount;
		}
		else
		{
			cost.Add(ingredient);
		}
	}
	return cost;
}

bool AQPBuildGun::IsBuildingFree() const
{
	const UQPInventoryComponent* const inventory = GetInventory();
	return !inventory || inventory->GetNoBuildCost();
}

bool AQPBuildGun::CanAfford(const TArray<FItemAmount>& cost) const
{
	const UQPInventoryComponent* const inventory = GetInventory();
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(GetWorld());
	const auto isShort = [inventory, storage](const FItemAmount& entry)
	{
		const int32 stored = storage ? storage->GetNumItemsFromCentralStorage(entry.ItemClass) : 0;
		return inventory->GetNumItems(entry.ItemClass) + stored < entry.Amount;
	};
	return IsBuildingFree() || !cost.ContainsByPredicate(isShort);
}

void AQPBuildGun::Charge(const TArray<FItemAmount>& cost)
{
	if (IsBuildingFree())
	{
		return;
	}
	const AQPPlayerState* const player = GetInstigator() ? GetInstigator()->GetPlayerState<AQPPlayerState>() : nullptr;
	const bool isInventoryFirst = player && player->GetTakeFromInventoryBeforeCentralStorage();
	for (const FItemAmount& entry : cost)
	{
		UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(
			GetInventory(), AQPCentralStorageSubsystem::Get(GetWorld()), isInventoryFirst, entry.ItemClass, entry.Amount);
	}
}

void AQPBuildGun::GiveBack(const TArray<FInventoryStack>& refund)
{
	UQPInventoryComponent* const inventory = GetInventory();
	if (refund.IsEmpty())
	{
		return;
	}
	// Combines stacks of the same item. Otherwise, HasEnoughSpaceForStacks would count the same free space for each of them.
	TArray<FInventoryStack> stacks = refund;
	UQPInventoryLibrary::ConsolidateInventoryItems(stacks);
	if (inventory && inventory->HasEnoughSpaceForStacks(stacks))
	{
		inventory->AddStacks(stacks);
	}
	else if (AQPCharacterPlayer* const builder = GetInstigatorCharacter())
	{
		// Drops the refund near the player. Otherwise, the crate would be inside the replaced or painted building.
		builder->CheckAndAddPositionToSafeList(builder->GetActorLocation());
		FDismantleHelpers::DropRefundOnGroundNoActor(GetWorld(), builder->GetLastSafeGroundPosition(), builder, stacks);
	}
}

void AQPBuildGun::GiveBack(const TArray<FItemAmount>& refund)
{
	TArray<FInventoryStack> stacks;
	for (const FItemAmount& entry : refund)
	{
		if (entry.ItemClass && entry.Amount > 0)
		{
			stacks.Emplace(entry.Amount, entry.ItemClass);
		}
	}
	GiveBack(stacks);
}

UPackageMap* AQPBuildGun::GetPlayersPackageMap() const
{
	const UNetDriver* const driver = GetNetDriver();
	UNetConnection* const own = GetNetConnection();
	const UNetConnection* const connection = own ? own : driver ? driver->ServerConnection.Get() : nullptr;
	return connection ? connection->PackageMap.Get() : nullptr;
}

bool AQPBuildGun::CompareActiveRecipeTo(TSubclassOf<UQPRecipe> recipe) const
{
	const UQPBuildGunStateBuild* const build = Cast<UQPBuildGunStateBuild>(mCurrentState.Get());
	const bool makesSomething = recipe && !UQPRecipe::GetProducts(recipe).IsEmpty();
	return build && build->GetDescriptor() == (makesSomething ? UQPRecipe::GetDescriptorForRecipe(recipe) : nullptr);
}

bool AQPBuildGun::CompareActiveCustomizationRecipeTo(TSubclassOf<UQPCustomizationRecipe> recipe) const
{
	const UQPBuildGunStatePaint* const paint = Cast<UQPBuildGunStatePaint>(mCurrentState.Get());
	return paint && paint->GetActiveRecipe() == recipe;
}

void AQPBuildGun::SetCustomizationDataForSlot(uint8 slotIndex, const FFactoryCustomizationColorSlot& data)
{
	constexpr uint8 playersOwn = 255;
	if (!HasAuthority())
	{
		Server_SetCustomizationDataForSlot(slotIndex, data);
		return;
	}
	if (slotIndex != playersOwn)
	{
		if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
		{
			gameState->Server_SetBuildingColorDataForSlot(slotIndex, data);
		}
	}
	else if (AQPPlayerState* const playerState = GetInstigator() ? GetInstigator()->GetPlayerState<AQPPlayerState>() : nullptr)
	{
		playerState->SetPlayerCustomizationSlotData(data);
	}
}

void AQPBuildGun::Server_SetCustomizationDataForSlot_Implementation(uint8 slotIndex, const FFactoryCustomizationColorSlot& data)
{
	SetCustomizationDataForSlot(slotIndex, data);
}

float AQPBuildGun::GetCurrentBuildGunDelayPercentage() const
{
	return IsValid(mCurrentState.Get()) ? mCurrentState->GetBuildGunDelayPercentage() : 0.f;
}

FText AQPBuildGun::GetCurrentBuildGunDelayMessage() const
{
	return IsValid(mCurrentState.Get()) ? mCurrentState->GetBuildGunDelayMessage() : FText::GetEmpty();
}
