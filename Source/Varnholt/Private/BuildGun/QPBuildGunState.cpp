#include "BuildGun/QPBuildGunState.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

AQPBuildGun* UQPBuildGunState::GetBuildGun() const
{
	return CastChecked<AQPBuildGun>(GetOuter());
}

UWorld* UQPBuildGunState::GetWorld() const
{
	const AQPBuildGun* const gun = Cast<AQPBuildGun>(GetOuter());
	return gun ? gun->GetWorld() : nullptr;
}

bool UQPBuildGunState::HasAuthority() const
{
	return GetBuildGun()->HasAuthority();
}

AQPPlayerState* UQPBuildGunState::GetPlayerState() const
{
	const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	return character ? character->GetControllingPlayerState() : nullptr;
}

void UQPBuildGunState::CountBuilt(const TArray<AActor*>& built) const
{
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	for (const AActor* const actor : built)
	{
		// Counts the buildings of a blueprint, but not its AQPBlueprintProxy, which only groups them.
		if (statistics && GetBuildGun()->GetInstigatorCharacter() && !actor->IsA<AQPBlueprintProxy>())
		{
			statistics->Stat_ActorBuilt(actor->GetClass(), GetPlayerState(), 1);
		}
	}
}

void UQPBuildGunState::CountDismantled(TSubclassOf<AActor> type) const
{
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (statistics && GetBuildGun()->GetInstigatorCharacter())
	{
		statistics->Stat_ActorDismantled(type, GetPlayerState(), 1);
	}
}

int32 UQPBuildGunState::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	return HasAnyFlags(RF_ClassDefaultObject) ? int32(FunctionCallspace::Local)
											  : GetBuildGun()->GetFunctionCallspace(function, stack);
}

bool UQPBuildGunState::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	check(!HasAnyFlags(RF_ClassDefaultObject));
	AQPBuildGun* const gun = GetBuildGun();
	UNetDriver* const driver = gun->GetNetDriver();
	if (!driver)
	{
		return false;
	}
	driver->ProcessRemoteFunction(gun, function, parameters, outParameters, stack, this);
	return true;
}

FString UQPBuildGunState::Describe(const TCHAR* what) const
{
	return FString::Printf(TEXT("(%s) %s::%s"), ToString(GetBuildGun()->GetNetMode()), *GetName(), what);
}

// Events from the gun

void UQPBuildGunState::BeginState_Implementation()
{
	UE_LOG(LogBuildGun, Log, TEXT("%s"), *Describe(TEXT("BeginState")));
	mIsActive = true;
}

void UQPBuildGunState::EndState_Implementation()
{
	UE_LOG(LogBuildGun, Log, TEXT("%s"), *Describe(TEXT("EndState")));
	if (!mIsActive)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%s) EndState called on an inactive state."), ToString(GetBuildGun()->GetNetMode()));
	}
	mIsActive = false;
	EndConvertingInstances();
	ResetBuildGunDelay();
	AQPBuildGun* const gun = GetBuildGun();
	gun->SetAllowRayClearanceHit(false);
	gun->SetAllowRayBlueprintProxyHit(false);
	gun->SetAllowRayWireMeshHit(false);
}

void UQPBuildGunState::PrimaryFire_Implementation()
{
	UE_LOG(LogBuildGun, Log, TEXT("%s"), *Describe(TEXT("PrimaryFire")));
}

void UQPBuildGunState::PrimaryFireRelease_Implementation()
{
	UE_LOG(LogBuildGun, Log, TEXT("%s"), *Describe(TEXT("PrimaryFireRelease")));
}

void UQPBuildGunState::SecondaryFire_Implementation()
{
	UE_LOG(LogBuildGun, Log, TEXT("%s"), *Describe(TEXT("SecondaryFire")));
}

void UQPBuildGunState::Scroll_Implementation(int32 delta)
{
	UE_LOG(LogBuildGun, Log, TEXT("%s (%i)"), *Describe(TEXT("Scroll")), delta);
}

bool UQPBuildGunState::IsCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> buildMode) const
{
	return GetBuildGun()->IsCurrentBuildGunMode(buildMode);
}

// Lightweight buildings

void UQPBuildGunState::BeginConvertingInstances(float radius)
{
	AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (instances && !mInstanceConverterInstigator)
	{
		mInstanceConverterInstigator =
			instances->AddInstanceConverterInstigator(radius, nullptr, GetBuildGun()->GetActorTransform());
	}
}

void UQPBuildGunState::ConvertInstancesAtAim() const
{
	const FHitResult& hit = GetBuildGun()->GetHitResult();
	AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (instances && hit.GetActor())
	{
		instances->SetInstanceInstigatorLocation(mInstanceConverterInstigator, hit.Location);
		// Replaces the lightweight building at the player's aim by an actor immediately. The buildings around it follow in the next frames.
		GetBuildGun()->ConvertInstanceAtAim();
	}
}

void UQPBuildGunState::EndConvertingInstances()
{
	AActor* const converter = Exchange(mInstanceConverterInstigator, nullptr);
	if (AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		instances->RemoveInstanceConverterInstigator(converter);
	}
}

// Input

void UQPBuildGunState::BindInputActions(UQPEnhancedInputComponent* inputComponent)
{
	// Removes the bindings of an earlier call. This function runs again when a window closes.
	inputComponent->ClearBindingsForObject(this);
	const AQPBuildGun* const gun = GetBuildGun();
	AQPCharacterPlayer* const character = gun->GetInstigatorCharacter();
	if (mMappingContext && character)
	{
		character->SetMappingContextBound(mMappingContext, true, gun->GetMappingContextPriority() + 1);
	}
}

void UQPBuildGunState::ClearInputActions(UQPEnhancedInputComponent* inputComponent)
{
	AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	if (mMappingContext && character)
	{
		character->SetMappingContextBound(mMappingContext, false, 0);
	}
	inputComponent->ClearBindingsForObject(this);
}

// Delay between pressing the button and the action

void UQPBuildGunState::BeginBuildGunDelay()
{
	const UWorld* const world = GetWorld();
	mDelayStartTime = HasBuildGunDelay() && world ? world->GetRealTimeSeconds() : 0.;
}

void UQPBuildGunState::ResetBuildGunDelay()
{
	mDelayStartTime = 0;
}

float UQPBuildGunState::GetBuildGunDelayPercentage() const
{
	const UWorld* const world = GetWorld();
	return mDelayStartTime > 0 && HasBuildGunDelay() && world
			   ? FMath::Clamp(float(world->GetRealTimeSeconds() - mDelayStartTime) / mActionDelay, 0.f, 1.f)
			   : 0.f;
}

// Sampling: selecting the recipe with which a building or vehicle was built

bool UQPBuildGunState::IsValidBuildingSample(AQPBuildable* buildable) const
{
	return IsValid(buildable) && buildable->CanBeSampled();
}

bool UQPBuildGunState::IsValidVehicleSample(const AQPVehicle* vehicle) const
{
	return IsValid(vehicle) && vehicle->CanBeSampled();
}

TSubclassOf<UQPItemDescriptor> UQPBuildGunState::GetBuiltWithDescriptor(const AActor* actor)
{
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(actor);
	return buildable ? buildable->GetBuiltWithDescriptor() : vehicle ? vehicle->GetBuiltWithDescriptor() : nullptr;
}

void UQPBuildGunState::BuildSamplePressed_Implementation()
{
	if (CanSampleCustomizations() || (CanSampleBlueprints() && SampleBlueprint()) || !CanSampleBuildings())
	{
		return;
	}
	if (const TSubclassOf<UQPRecipe> recipe = GetRecipeToSample(GetBuildGun()->GetHitResult()))
	{
		OnRecipeSampled(recipe);
		GetBuildGun()->mOnRecipeSampled.Broadcast(recipe);
	}
}

bool UQPBuildGunState::SampleBlueprint()
{
	GetBuildGun()->ConvertInstanceAtAim();
	AQPBlueprintProxy* const proxy = AQPBlueprintProxy::Find(GetBuildGun()->GetHitResult().GetActor());
	UQPBlueprintDescriptor* const blueprint = proxy ? proxy->GetBlueprintDescriptor() : nullptr;
	const TSubclassOf<UQPRecipe> recipe = UQPBlueprintSettings::Get()->mBlueprintRecipeClass.LoadSynchronous();
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprint || !recipe || !blueprints)
	{
		return false;
	}
	blueprints->SetActiveBlueprintHologramDescriptor(blueprint);
	GetBuildGun()->SetDesiredBlueprint(blueprint->GetBlueprintNameAsString());
	GetBuildGun()->GotoBuildState(recipe);
	return true;
}

TSubclassOf<UQPRecipe> UQPBuildGunState::GetRecipeToSample(const FHitResult& hit) const
{
	if (AQPLightweightBuildableSubsystem* const instances = Cast<AQPLightweightBuildableSubsystem>(hit.GetActor()))
	{
		FInstanceHandle instance;
		const AProxmeshManager* const meshes = AProxmeshManager::GetInstanceManager(instances);
		const FRuntimeBuildableInstanceData* const record =
			meshes && meshes->ResolveHit(hit, instance) ? instances->GetRuntimeDataForHandle(instance) : nullptr;
		return record ? record->BuiltWithRecipe : nullptr;
	}
	if (const AQPVehicle* const vehicle = Cast<AQPVehicle>(hit.GetActor()))
	{
		return IsValidVehicleSample(vehicle) ? vehicle->GetBuiltWithRecipe() : nullptr;
	}
	AQPBuildable* buildable = Cast<AQPBuildable>(hit.GetActor());
	AQPBuildable* const parent = IsValid(buildable) ? Cast<AQPBuildable>(buildable->GetParentBuildableActor()) : nullptr;
	buildable = parent ? parent : buildable;
	return IsValidBuildingSample(buildable) ? buildable->GetBuiltWithRecipe() : nullptr;
}
