#include "Progression/QPBuildableTradingPost.h"

#include "Components/SceneComponent.h"
#include "Decor/QPBuildableCalendar.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Framework/QPGameState.h"
#include "Machines/QPBuildableGenerator.h"
#include "Net/Replication.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPTradingPostIntegratedBuildable.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"
#include "TimerManager.h"

AQPBuildableTradingPost::AQPBuildableTradingPost()
{
	const auto addPlace = [this](const TCHAR* name)
	{
		USceneComponent* const place = CreateDefaultSubobject<USceneComponent>(name);
		place->SetupAttachment(RootComponent);
		place->SetMobility(EComponentMobility::Static);
		return place;
	};
	mGenerator1Location = addPlace(TEXT("Generator1Location"));
	mGenerator2Location = addPlace(TEXT("Generator2Location"));
	mStorageLocation = addPlace(TEXT("StorageLocation"));
	mHubTerminalLocation = addPlace(TEXT("HubTerminalLocation"));
	mWorkBenchLocation = addPlace(TEXT("WorkBenchLocation"));
	mCalendarLocation = addPlace(TEXT("CalendarLocation"));
	mMiniGameLocation = addPlace(TEXT("MiniGameLocation"));
	mCharacterCustomizationLocation = addPlace(TEXT("CharacterCustomizationLocation"));
	mCrewPottyLocation = addPlace(TEXT("Potty"));
}

void AQPBuildableTradingPost::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableTradingPost, mGenerators);
	DOREPLIFETIME(AQPBuildableTradingPost, mStorage);
	DOREPLIFETIME(AQPBuildableTradingPost, mHubTerminal);
	DOREPLIFETIME(AQPBuildableTradingPost, mWorkBench);
	DOREPLIFETIME(AQPBuildableTradingPost, mLocker);
	DOREPLIFETIME(AQPBuildableTradingPost, mCrewPotty);
	DOREPLIFETIME(AQPBuildableTradingPost, mCalendar);
	DOREPLIFETIME(AQPBuildableTradingPost, mMiniGame);
}

void AQPBuildableTradingPost::BeginPlay()
{
	if (HasAuthority())
	{
		// Tells the Blueprint the current level before any player sees the building.
		OnTradingPostUpgraded(GetTradingPostLevel(), true);
	}
	Super::BeginPlay();
	AQPGameState* const gameState = AQPGameState::Find(this);
	if (HasAuthority())
	{
		AddAsRepresentation();
		if (gameState)
		{
			gameState->SetIsTradingPostBuilt(true);
		}
		if (!mLocker)
		{
			mLocker = SpawnSubBuilding(mLockerBuildableClass, mCharacterCustomizationLocation);
		}
		if (!mCrewPotty)
		{
			mCrewPotty = SpawnSubBuilding(mCrewPottyClass, mCrewPottyLocation);
		}
		TryAddEventSubBuildings();
	}
	SetupSubBuildingsDismantleRedirect();
	if (gameState && gameState->AreClientSubsystemsValid())
	{
		// Waits until the next tick, because buildings that were placed together with this one may not exist yet.
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableTradingPost::OnSubsystemsAvailable);
	}
	else if (gameState)
	{
		gameState->mOnClientSubsystemsValid.AddUObject(this, &AQPBuildableTradingPost::OnSubsystemsAvailable);
	}
	UpdateSubBuildingsVisibility();
}

void AQPBuildableTradingPost::OnSubsystemsAvailable()
{
	OnTradingPostUpgraded(GetTradingPostLevel(), !IsPlayingBuildEffect());
}

void AQPBuildableTradingPost::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		RemoveAsRepresentation();
		if (AQPGameState* const gameState = AQPGameState::Find(this))
		{
			gameState->SetIsTradingPostBuilt(false);
		}
	}
	Super::EndPlay(reason);
}

// Sub-buildings

void AQPBuildableTradingPost::AddSubBuildings(const TArray<AActor*>& buildings)
{
	for (AActor* const actor : buildings)
	{
		AQPBuildable* const building = Cast<AQPBuildable>(actor);
		const TSubclassOf<UQPRecipe> recipe = building ? building->GetBuiltWithRecipe() : nullptr;
		if (!recipe)
		{
			continue;
		}
		if (recipe == mDefaultGeneratorRecipe)
		{
			if (AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(building))
			{
				mGenerators.Add(generator);
			}
		}
		else if (recipe == mDefaultStorageRecipe)
		{
			mStorage = building;
		}
		else if (recipe == mDefaultHubTerminalRecipe)
		{
			mHubTerminal = Cast<AQPBuildableHubTerminal>(building);
		}
		else if (recipe == mDefaultWorkBenchRecipe)
		{
			mWorkBench = building;
		}
	}
	SetupSubBuildingsDismantleRedirect();
	UpdateSubBuildingsVisibility();
}

void AQPBuildableTradingPost::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	for (AQPBuildableGenerator* const generator : mGenerators)
	{
		out_childDismantleActors.Add(generator);
	}
	out_childDismantleActors.Append({mStorage.Get(), mHubTerminal.Get(), mWorkBench.Get(), mLocker.Get(), mMiniGame.Get(),
		mCalendar.Get(), mCrewPotty.Get()});
	out_childDismantleActors.RemoveAll([](const AActor* actor) { return !actor; });
}

void AQPBuildableTradingPost::SetupSubBuildingsDismantleRedirect()
{
	TArray<AActor*> children;
	GetChildDismantleActors_Implementation(children);
	for (AActor* const child : children)
	{
		if (AQPBuildable* const building = Cast<AQPBuildable>(child))
		{
			building->SetParentBuildableActor(this);
		}
	}
	if (mHubTerminal)
	{
		mHubTerminal->SetTradingPost(this);
	}
}

AQPBuildable* AQPBuildableTradingPost::SpawnSubBuilding(UClass* type, const USceneComponent* place)
{
	if (!type || !place || !type->IsChildOf(AQPBuildable::StaticClass()))
	{
		return nullptr;
	}
	const FTransform transform(place->GetComponentQuat(), place->GetComponentLocation());
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	return Cast<AQPBuildable>(GetWorld()->SpawnActor(type, &transform, parameters));
}

void AQPBuildableTradingPost::TryAddEventSubBuildings()
{
	const AQPEventSubsystem* const seasons = AQPEventSubsystem::Get(GetWorld());
	if (seasons && !mCalendar)
	{
		UClass* const type = seasons->GetCalendarClassForCurrentEvent();
		const bool isCalendar = type && type->IsChildOf(AQPBuildableCalendar::StaticClass());
		mCalendar = isCalendar ? Cast<AQPBuildableCalendar>(SpawnSubBuilding(type, mCalendarLocation)) : nullptr;
	}
	const TSubclassOf<AQPBuildable> miniGame = seasons ? seasons->GetHubMiniGameClassForCurrentEvent() : nullptr;
	if (mMiniGame && mMiniGame->GetClass() != miniGame)
	{
		// The saved mini game belongs to another season.
		mMiniGame->Destroy();
		mMiniGame = nullptr;
	}
	if (!mMiniGame)
	{
		mMiniGame = SpawnSubBuilding(miniGame, mMiniGameLocation);
	}
}

void AQPBuildableTradingPost::OnRep_SubBuildings()
{
	SetupSubBuildingsDismantleRedirect();
	UpdateSubBuildingsVisibility();
}

// Visibility of the sub-buildings

int32 AQPBuildableTradingPost::GetTradingPostLevel() const
{
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	return intro ? intro->GetTradingPostLevel() : 0;
}

int32 AQPBuildableTradingPost::GetGeneratorVisibilityLevel(int32 index) const
{
	return mGeneratorVisibilityLevels.IsEmpty()
			   ? 0
			   : mGeneratorVisibilityLevels[FMath::Min(index, mGeneratorVisibilityLevels.Num() - 1)];
}

bool AQPBuildableTradingPost::IsTradingPostComplete() const
{
	return GetTradingPostLevel() == AQPTutorialIntroManager::MaxTradingPostLevel;
}

void AQPBuildableTradingPost::UpdateSubBuildingsVisibility()
{
	if (!HasActorBegunPlay())
	{
		return;
	}
	const bool isComplete = IsTradingPostComplete();
	const auto tell = [isComplete](AQPBuildable* building, bool isVisible)
	{
		if (IsValid(building) && building->HasActorBegunPlay() && building->Implements<UQPTradingPostIntegratedBuildable>())
		{
			IQPTradingPostIntegratedBuildable::Execute_UpdateBuildableVisibility(building, isVisible, isComplete);
		}
	};
	const auto show = [](AQPBuildable* building, bool isVisible, bool isEvenWhileBuilt)
	{
		if (IsValid(building) && building->HasActorBegunPlay() && (isEvenWhileBuilt || !building->IsPlayingBuildEffect()))
		{
			building->SetBuildableHiddenInGame(!isVisible);
		}
	};
	tell(mHubTerminal, true);
	tell(mWorkBench, true);
	show(mStorage, GetStorageVisibility(), false);
	tell(mStorage, GetStorageVisibility());
	for (int32 index = 0; index < mGenerators.Num(); ++index)
	{
		show(mGenerators[index], GetGeneratorVisibility(index), false);
		tell(mGenerators[index], GetGeneratorVisibility(index));
	}
	show(mLocker, GetLockerVisibility(), true);
	tell(mLocker, GetLockerVisibility());
	show(mMiniGame, GetMiniGameAndCalendarVisibility(), true);
	show(mCalendar, GetMiniGameAndCalendarVisibility(), true);
	show(mCrewPotty, GetPottyVisibility(), true);
	tell(mCrewPotty, GetPottyVisibility());
}
