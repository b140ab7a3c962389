#include "Buildables/QPBuildable.h"

#include "Async/Async.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Components/SceneComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Engine/StaticMesh.h"
#include "Environment/QPDecorationTemplate.h"
#include "Environment/QPProximitySubsystem.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPBuildingDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Saving/VarnholtCustomVersion.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"

AQPBuildable::AQPBuildable()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
	bReplicates = true;
	NetDormancy = DORM_Initial;
	NetCullDistanceSquared = 5.625e9f;
	PrimaryActorTick.bCanEverTick = false;
	PrimaryActorTick.bStartWithTickEnabled = false;
	mFactoryTickFunction.bCanEverTick = false;
	mFactoryTickFunction.SetTickFunctionEnable(false);
}

void AQPBuildable::PostInitProperties()
{
	Super::PostInitProperties();
	if (!IsTemplate())
	{
		// All buildings of a class use the arrays of the class defaults. Their own copies would only take memory.
		mClearanceData.Empty();
		mOcclusionBoxInfo.Empty();
	}
}

void AQPBuildable::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildable, mColorSlot, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildable, mCustomizationData, pushed);
	DOREPLIFETIME_CONDITION(AQPBuildable, mNetConstructionID, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mBuiltWithRecipe, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mOriginalBuildableVariant, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mBuildEffectInstignator, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mBlueprintProxy, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mBlueprintBuildEffectID, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mIsMultiSpawnedBuildable, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mBlueprintDesigner, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildable, mReplicatedBuiltInsideBlueprintDesigner, COND_InitialOnly);
}

void AQPBuildable::MarkMemberChanged(const void* member, int64 size) const
{
	const int64 pushId = GetNetPushIdDynamic();
	// Empty until a building of this class is replicated. A new building may have the ID of a destroyed object, which was replicated.
	const TArray<FRepRecord>& records = GetClass()->ClassReps;
	if (pushId == INDEX_NONE || records.IsEmpty())
	{
		return; // No client has the building yet. Clients that receive it later get its current state.
	}
	const uint8* const begin = static_cast<const uint8*>(member);
	bool isReplicated = false;
	// Searches backwards, because members of derived classes change most often. Stops after the member's last record, because its records
	// are adjacent.
	for (int32 index = records.Num() - 1; index >= 0; --index)
	{
		const uint8* const value = records[index].Property->ContainerPtrToValuePtr<uint8>(this, records[index].Index);
		if (value >= begin && value < begin + size)
		{
			isReplicated = true;
			UEPushModelPrivate::MarkPropertyDirty(this, pushId, index);
		}
		else if (isReplicated)
		{
			break;
		}
	}
	checkf(isReplicated, TEXT("%s marks a member as changed that is not replicated."), *GetName());
}

void AQPBuildable::WakeForChange() const
{
	if (NetDormancy > DORM_Awake)
	{
		IsInGameThread() ? const_cast<AQPBuildable*>(this)->FlushNetDormancy() : TellSoon();
	}
}

void AQPBuildable::TellSoon() const
{
	if (!mWillTell.Exchange(true))
	{
		AsyncTask(ENamedThreads::GameThread,
			[building = TWeakObjectPtr<AQPBuildable>(const_cast<AQPBuildable*>(this))]
			{
				if (building.IsValid())
				{
					building->mWillTell = false;
					building->TellOfChanges();
				}
			});
	}
}

void AQPBuildable::BeginPlay()
{
	Super::BeginPlay();
	// This actor is either the temporary actor of a lightweight building, or a new building that becomes lightweight now.
	if (mIsLightweightTemporary || ShouldConvertToLightweight())
	{
		if (mIsLightweightTemporary)
		{
			CreateAttachmentPointsFromComponents(mAttachmentPoints, this);
		}
		mIsHandedOver = HandleLightweightAddition();
		if (mIsHandedOver)
		{
			return;
		}
	}
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints && mIsMultiSpawnedBuildable && mBlueprintBuildEffectID != INDEX_NONE)
	{
		blueprints->NotifyBuildableWithBlueprintBuildIDSet(this, mBlueprintBuildEffectID);
	}
	mCachedBounds = MeasureBounds();
	if (AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		mReplicatedBuiltInsideBlueprintDesigner ? subsystem->OnDesignerBuildableSpawned(this) : subsystem->AddBuildable(this);
	}
	if (ShouldBeConsideredForBase())
	{
		AQPProximitySubsystem::StaticRegisterFactoryBuildingToProximitySystem(this, GetConsideredForBaseWeight());
	}
	if (mBlueprintProxy && HasAuthority())
	{
		// Only on the server. Clients receive the blueprint's list of buildings by replication, and it may already contain this building.
		mBlueprintProxy->RegisterBuildable(this);
	}
	// Set here, because a building that needs no power is never notified of a change of its power.
	mCustomizationData.HasPower = uint8(GetEmissivePower());
	EnsureSwatch();
	if (mIsMultiSpawnedBuildable)
	{
		// Hidden until the effect that the building shares with others has ended.
		SetActorHiddenInGame(true);
	}
	else if (mBuildEffectInstignator)
	{
		bForceLegacyBuildEffect ? ExecutePlayBuildEffects() : ExecutePlayBuildActorEffects();
	}
	else
	{
		AppearWithoutEffect();
	}
	OnRep_CustomizationData();
	CreateAttachmentPointsFromComponents(mAttachmentPoints, this);
	mCachedNumPowerConnections = GetNumPowerConnections();
}

bool AQPBuildable::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const
{
	// The building is hidden while its build effect plays. Players nearby still need the actor to see the effect.
	return (mIsPlayingBuildEffect && FVector::DistSquared(srcLocation, GetActorLocation()) < NetCullDistanceSquared) ||
		   Super::IsNetRelevantFor(realViewer, viewTarget, srcLocation);
}

void AQPBuildable::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (mBlueprintDesigner && reason == EEndPlayReason::Destroyed)
	{
		mBlueprintDesigner->OnBuildableDismantledInsideDesigner(this);
	}
	if (mBlueprintProxy && reason == EEndPlayReason::Destroyed)
	{
		mBlueprintProxy->UnregisterBuildable(this);
	}
	if (mIsHandedOver)
	{
		return;
	}
	if (ShouldBeConsideredForBase())
	{
		AQPProximitySubsystem::StaticRemoveFactoryBuildingToProximitySystem(this, GetConsideredForBaseWeight());
	}
	UnregisterFromBackgroundThread();
	if (mInstancesSetUp)
	{
		RemoveInstances();
		mInstancesSetUp = false;
	}
	AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	if (subsystem && !mReplicatedBuiltInsideBlueprintDesigner && !mHasBeenRemovedFromSubsystem)
	{
		subsystem->RemoveBuildable(this);
	}
}

FBox AQPBuildable::MeasureBounds() const
{
	if (!mCanContainLightweightInstances || !mInstanceDataCDO)
	{
		// Components without collision, such as the area that a lamp lights, count only if there are no others.
		const FBox bounds = GetComponentsBoundingBox(false);
		return bounds.IsValid ? bounds : GetComponentsBoundingBox(true);
	}
	return GetInstanceBounds(GetActorTransform());
}

FBox AQPBuildable::GetInstanceBounds(const FTransform& at) const
{
	FBox bounds(at.GetLocation(), at.GetLocation());
	for (const FInstanceData& instance : mInstanceDataCDO ? mInstanceDataCDO->GetInstanceData() : TArray<FInstanceData>())
	{
		if (instance.Mesh)
		{
			bounds += instance.Mesh->GetBounds().TransformBy(instance.RelativeTransform * at).GetBox();
		}
	}
	return bounds;
}

void AQPBuildable::OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection)
{
	const UQPFactoryConnectionComponent* const other = connection->GetConnection();
	AQPBuildable* const neighbour = other ? other->GetOuterBuildable() : nullptr;
	AQPBuildableSubsystem* const subsystem = neighbour ? AQPBuildableSubsystem::Get(GetWorld()) : nullptr;
	if (subsystem && !IsA<AQPBuildableConveyorBase>() && !neighbour->IsA<AQPBuildableConveyorBase>())
	{
		subsystem->AddJoinedBuildings(this, neighbour);
	}
}

void AQPBuildable::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	Super::Serialize(archive);
}

void AQPBuildable::PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mBuildEffectInstignator = nullptr;
}

void AQPBuildable::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mBuildEffectInstignator = nullptr;
	mReplicatedBuiltInsideBlueprintDesigner = IsValid(mBlueprintDesigner.Get());
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	if (!mCustomizationData.SwatchDesc && subsystem)
	{
		mCustomizationData.SwatchDesc = subsystem->GetMigrationSwatchForSlot(mColorSlot);
	}
}

void AQPBuildable::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	if (isBlueprintWorld)
	{
		return;
	}
	mIsMultiSpawnedBuildable = true;
	ForEachComponent<UQPInventoryComponent>(false, [](UQPInventoryComponent* inventory) { inventory->ForgetItemStates(); });
	ForEachComponent<UQPPipeConnectionComponent>(
		false, [](UQPPipeConnectionComponent* connection) { connection->PostSerializedFromBlueprint(); });
	if (AQPCircuitSubsystem* const circuits = AQPCircuitSubsystem::Get(GetWorld()))
	{
		ForEachComponent<UQPCircuitConnectionComponent>(false,
			[circuits](UQPCircuitConnectionComponent* connection)
			{
				TArray<UQPCircuitConnectionComponent*> others;
				connection->GetConnections(others);
				for (UQPCircuitConnectionComponent* const other : others)
				{
					circuits->ConnectComponents(connection, other);
				}
			});
	}
}

void AQPBuildable::SetInsideBlueprintDesigner(AQPBuildableBlueprintDesigner* designer)
{
	checkf(HasAuthority() && !HasActorBegunPlay(),
		TEXT("SetInsideBlueprintDesigner should only be called on the Server before BeginPlay is dispatched!"));
	mBlueprintDesigner = designer;
	mReplicatedBuiltInsideBlueprintDesigner = IsValid(designer);
}

void AQPBuildable::TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe)
{
	const bool isSameKind = old.GetClass() == GetClass();
	mBuiltWithRecipe = recipe;
	if (isSameKind)
	{
		mOriginalBuildableVariant = old.mOriginalBuildableVariant;
		SetCustomizationData_Native(old.mCustomizationData, true);
	}
	else if (Execute_GetCanBeColored(this))
	{
		FFactoryCustomizationData look = old.mCustomizationData;
		look.PatternDesc = nullptr;
		look.MaterialDesc = nullptr;
		look.SkinDesc = mFactorySkinClass == old.mFactorySkinClass ? look.SkinDesc : nullptr;
		look.ExtraData.Reset();
		SetCustomizationData_Native(look, false);
	}
	mBlueprintProxy = IsValid(old.mBlueprintProxy.Get()) ? old.mBlueprintProxy : nullptr;
	if (IsValid(old.mBlueprintDesigner.Get()))
	{
		SetInsideBlueprintDesigner(old.mBlueprintDesigner);
		mBlueprintDesigner->OnBuildableConstructedInsideDesigner(this);
	}
}

TSubclassOf<UQPItemDescriptor> AQPBuildable::GetBuiltWithDescriptor() const
{
	return mBuiltWithRecipe ? UQPRecipe::GetDescriptorForRecipe(mBuiltWithRecipe) : nullptr;
}

TSubclassOf<AQPBuildable> AQPBuildable::GetBuildableClassFromRecipe(TSubclassOf<UQPRecipe> recipe)
{
	const TArray<FItemAmount> products = UQPRecipe::GetProducts(recipe);
	// The conversion to a building descriptor gives null if the product is an item or a vehicle.
	const TSubclassOf<UQPBuildingDescriptor> building = products.IsEmpty() ? nullptr : products[0].ItemClass.Get();
	return building ? UQPBuildingDescriptor::GetBuildableClass(building) : nullptr;
}

void AQPBuildable::SetBuildableDisplayName(TSubclassOf<AQPBuildable> inClass, FText displayName)
{
	if (AQPBuildable* const defaults = inClass.GetDefaultObject())
	{
		defaults->mDisplayName = displayName;
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("QPBuildable::SetBuildableDisplayName: class was nullpeter."));
	}
}

void AQPBuildable::TickFactory(float dt, ELevelTick tickType)
{
	if (tickType != LEVELTICK_ViewportsOnly && IsValid(this) && GetWorld())
	{
		Factory_Tick(dt);
	}
}

void AQPBuildable::Factory_Tick(float dt)
{
	Factory_ReceiveTick(dt);
}

void AQPBuildable::EnablePrimaryTickFunctions(bool enable)
{
	if (!IsTemplate())
	{
		SetActorTickEnabled(enable);
		ForEachComponent<UActorComponent>(
			false, [enable](UActorComponent* component) { component->SetComponentTickEnabled(enable); });
	}
}

uint8 AQPBuildable::GetNumFactoryConnections() const
{
	uint8 count = 0;
	ForEachComponent<UQPFactoryConnectionComponent>(false, [&count](const UQPFactoryConnectionComponent*) { ++count; });
	return count;
}

uint8 AQPBuildable::GetNumFactoryOuputConnections() const
{
	uint8 count = 0;
	ForEachComponent<UQPFactoryConnectionComponent>(false, [&count](const UQPFactoryConnectionComponent* connection)
		{ count += connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT; });
	return count;
}

uint8 AQPBuildable::GetNumPowerConnections() const
{
	uint8 count = 0;
	ForEachComponent<UQPPowerConnectionComponent>(false, [&count](const UQPPowerConnectionComponent*) { ++count; });
	return count;
}
