#include "Cheats/QPCheatManager.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPGameplayTest.h"
#include "Cheats/QPTestManager.h"
#include "Components/PrimitiveComponent.h"
#include "Creatures/QPCreatureDescriptor.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "Interface/QPHUD.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Items/QPVehicleDescriptor.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Progression/QPGamePhase.h"
#include "VarnholtLog.h"

// Admins can use cheats at any distance, for any player, and while they are dead.
QP_SERVER_CALLS(UQPCheatManager).ForAdmins().EvenDead().OnAnyPlayer().FromAfar();

TArray<UCheatManagerExtension*> UQPCheatManager::GetCheatManagerExtensions() const
{
	TArray<UCheatManagerExtension*> extensions;
	extensions.Append(CheatManagerExtensions);
	return extensions;
}

// Owner

AQPPlayerController* UQPCheatManager::GetPlayer() const
{
	return Cast<AQPPlayerController>(GetOuterAPlayerController());
}

AQPCharacterPlayer* UQPCheatManager::GetBody() const
{
	return GetPlayer() ? GetPlayer()->GetPawn<AQPCharacterPlayer>() : nullptr;
}

AQPHUD* UQPCheatManager::GetHUD() const
{
	return GetPlayer() ? GetPlayer()->GetHUD<AQPHUD>() : nullptr;
}

bool UQPCheatManager::IsClient() const
{
	return GetWorld()->IsNetMode(NM_Client);
}

// Calls of server functions

int32 UQPCheatManager::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	if (HasAnyFlags(RF_ClassDefaultObject))
	{
		return FunctionCallspace::Local;
	}
	check(GetOuterAPlayerController());
	return GetOuterAPlayerController()->GetFunctionCallspace(function, stack);
}

bool UQPCheatManager::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	check(!HasAnyFlags(RF_ClassDefaultObject));
	check(GetOuterAPlayerController());
	UNetDriver* const driver = GetOuterAPlayerController()->GetNetDriver();
	if (driver)
	{
		driver->ProcessRemoteFunction(GetOuterAPlayerController(), function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}

// What the player aims at

AActor* UQPCheatManager::GetOuterPlayersAimedAtActor(FVector& out_hitLocation) const
{
	constexpr double Reach = 10000.;
	const AQPCharacterPlayer* const body = GetBody();
	if (!body)
	{
		return nullptr;
	}
	const APlayerCameraManager* const camera = body->IsFirstPerson() ? nullptr : GetPlayer()->PlayerCameraManager.Get();
	const FVector start = camera ? camera->GetCameraLocation() : body->GetPawnViewLocation();
	const FRotator aim = camera ? camera->GetCameraRotation() : body->GetBaseAimRotation();
	FHitResult hit;
	const bool isHit = GetWorld()->LineTraceSingleByChannel(
		hit, start, start + aim.Vector() * Reach, ECC_WorldDynamic, FCollisionQueryParams(TEXT("AimedAtActor"), false, body));
	if (!isHit || hit.bStartPenetrating)
	{
		return nullptr;
	}
	out_hitLocation = hit.Location;
	return hit.GetActor();
}

UPrimitiveComponent* UQPCheatManager::GetOuterPlayersUseComponent() const
{
	const AQPCharacterPlayer* const body = GetBody();
	return body ? body->GetCachedUseState().UseComponent.Get() : nullptr;
}

AActor* UQPCheatManager::GetOuterPlayersUseActor() const
{
	const UPrimitiveComponent* const component = GetOuterPlayersUseComponent();
	return component ? component->GetOwner() : nullptr;
}

bool UQPCheatManager::TraceFromEyes(FHitResult& out_hit) const
{
	constexpr double Sight = 100000.;
	const AQPCharacterPlayer* const body = GetBody();
	if (!body)
	{
		return false;
	}
	const FVector start = body->GetPawnViewLocation();
	return GetWorld()->LineTraceSingleByChannel(out_hit, start, start + body->GetBaseAimRotation().Vector() * Sight,
		ECC_Visibility, FCollisionQueryParams(TEXT("CheatTarget"), false, body));
}

void UQPCheatManager::SpawnAround(TSubclassOf<AActor> type, int32 count, double radius, TFunctionRef<void(FVector&)> adjust) const
{
	/** Maximum number of actors. Spawning more would block the game for a while. */
	constexpr int32 Most = 50;
	constexpr int32 MostTries = 10;
	FHitResult hit;
	if (!type || type->HasAnyClassFlags(CLASS_Abstract) || !TraceFromEyes(hit))
	{
		return;
	}
	const int32 limited = FMath::Min(count, Most);
	TArray<FVector> places;
	for (int32 index = 0; index < limited; ++index)
	{
		FVector place = hit.Location;
		const auto isTaken = [&place, radius](const FVector& other) { return FVector::Dist2D(place, other) < radius; };
		for (int32 tries = 0; tries < MostTries; ++tries)
		{
			const FRotator direction(0, FMath::FRandRange(0.f, 360.f), 0);
			place = hit.Location + direction.Vector() * (FMath::FRand() * limited * radius);
			adjust(place);
			if (!places.ContainsByPredicate(isTaken))
			{
				break;
			}
		}
		places.Add(place);
		const FTransform transform(place);
		AActor* const actor = GetWorld()->SpawnActorDeferred<AActor>(
			type, transform, nullptr, nullptr, ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn);
		if (actor)
		{
			actor->FinishSpawning(transform);
		}
	}
}

// Tests

void UQPCheatManager::Server_RunGameplayTest_Implementation(TSubclassOf<UQPGameplayTest> gameplayTest)
{
	if (AQPTestManager* const manager = AQPTestManager::Get(this))
	{
		manager->RunGameplayTest(gameplayTest);
		return;
	}
	GetOuterAPlayerController()->ClientMessage(TEXT("QPTestManager is not initialized. Run a game with -QPEnableTestManager or "
													"load a World with ?QPEnableTestManager option."),
		NAME_None, 0.f);
}

// Parameter filters

FString IQPCheatBoardParameterFilter::GetPrettifiedClassName(UClass* type)
{
	FString name = type->GetName().Replace(TEXT("BP_"), TEXT(""));
	name.RemoveFromEnd(TEXT("_C"));
	return name;
}

FString IQPCheatBoardParameterFilter::GetPrettifiedAssetName(UObject* asset)
{
	return asset->GetName();
}

namespace
{
	class FGamePhaseFilter : public IQPCheatBoardParameterFilter
	{
	public:
		FString GetPrettifiedAssetName(UObject* asset) override
		{
			const UQPGamePhase* const phase = Cast<UQPGamePhase>(asset);
			return phase && !phase->mDisplayName.IsEmpty() ? phase->mDisplayName.ToString()
														   : IQPCheatBoardParameterFilter::GetPrettifiedAssetName(asset);
		}
	};

	class FGameplayTestFilter : public IQPCheatBoardParameterFilter
	{
	public:
		FString GetPrettifiedAssetName(UObject* asset) override
		{
			const UQPGameplayTest* const test = Cast<UQPGameplayTest>(asset);
			return test && !test->GetDisplayName().IsEmpty() ? test->GetDisplayName().ToString()
															 : IQPCheatBoardParameterFilter::GetPrettifiedAssetName(asset);
		}
	};

	/** Accepts only items that players can carry. */
	class FItemNameFilter : public IQPCheatBoardParameterFilter
	{
	public:
		FString GetPrettifiedClassName(UClass* type) override
		{
			const FString name = UQPItemDescriptor::GetItemName(type).ToString();
			return name.IsEmpty() ? IQPCheatBoardParameterFilter::GetPrettifiedClassName(type) : name;
		}
		bool IsClassFilteredOut(UClass* type) const override
		{
			static const TArray<const UClass*> others = {UQPBuildingDescriptor::StaticClass(),
				UQPVehicleDescriptor::StaticClass(), UQPFactoryCustomizationDescriptor::StaticClass(),
				UQPCreatureDescriptor::StaticClass(), UQPWildCardDescriptor::StaticClass(),
				UQPAnyUndefinedDescriptor::StaticClass(), UQPOverflowDescriptor::StaticClass(), UQPNoneDescriptor::StaticClass()};
			return UQPItemDescriptor::GetForm(type) != EResourceForm::RF_SOLID ||
				   others.ContainsByPredicate([type](const UClass* other) { return type->IsChildOf(other); });
		}
	};
}

FQPCheatBoardGlobalParameterFilter UQPCheatManager::GlobalParameterFilter_GamePhase() const
{
	FQPCheatBoardGlobalParameterFilter filter;
	filter.Filter = MakeShared<FGamePhaseFilter>();
	filter.BaseAssetType = UQPGamePhase::StaticClass();
	return filter;
}

FQPCheatBoardGlobalParameterFilter UQPCheatManager::GlobalParameterFilter_GameplayTest() const
{
	FQPCheatBoardGlobalParameterFilter filter;
	filter.Filter = MakeShared<FGameplayTestFilter>();
	filter.BaseAssetType = UQPGameplayTest::StaticClass();
	return filter;
}

FQPCheatBoardGlobalParameterFilter UQPCheatManager::GlobalParameterFilter_ItemDescriptor() const
{
	FQPCheatBoardGlobalParameterFilter filter;
	filter.Filter = MakeShared<FItemNameFilter>();
	filter.BaseClassType = UQPItemDescriptor::StaticClass();
	return filter;
}

// Last inputs on the cheat board

const FCheatBoardParamSelectionData& UQPCheatManager::GetBoardSelection()
{
	return GetDefault<UQPCheatManager>()->mCheatBoardLastFilterValue;
}

void UQPCheatManager::SetBoardSelection(const FCheatBoardParamSelectionData& selection)
{
	UQPCheatManager* const defaults = GetMutableDefault<UQPCheatManager>();
	defaults->mCheatBoardLastFilterValue = selection;
	defaults->SaveConfig(CPF_Config);
}

FCheatBoardParamSelectionData UQPCheatManager::GetSelection(const UFunction* cheat, FName parameter)
{
	const FCheatBoardFunctionSelectionData* const remembered =
		GetDefault<UQPCheatManager>()->mLastRememberedFunctionSelections.Find(TSoftObjectPtr<UObject>(cheat));
	return remembered ? remembered->ParamSelections.FindRef(parameter) : FCheatBoardParamSelectionData();
}

void UQPCheatManager::SetSelection(const UFunction* cheat, FName parameter, const FCheatBoardParamSelectionData& selection)
{
	UQPCheatManager* const defaults = GetMutableDefault<UQPCheatManager>();
	const TSoftObjectPtr<UObject> key(cheat);
	auto& parameters = defaults->mLastRememberedFunctionSelections.FindOrAdd(key).ParamSelections;
	if (selection.IsEmpty())
	{
		parameters.Remove(parameter);
	}
	else
	{
		parameters.Add(parameter, selection);
	}
	if (parameters.IsEmpty())
	{
		defaults->mLastRememberedFunctionSelections.Remove(key);
	}
	defaults->SaveConfig(CPF_Config);
}
