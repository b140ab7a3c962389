#include "Progression/QPBuildableTradingPost.h"

#include "Components/SceneComponent.h"
#include "Framework/QPGameState.h"
#include "Machines/QPBuildableGenerator.h"
#include "Net/Replication.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"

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
}

void AQPBuildableTradingPost::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableTradingPost, mGenerators);
	DOREPLIFETIME(AQPBuildableTradingPost, mStorage);
	DOREPLIFETIME(AQPBuildableTradingPost, mHubTerminal);
	DOREPLIFETIME(AQPBuildableTradingPost, mWorkBench);
}

void AQPBuildableTradingPost::BeginPlay()
{
	Super::BeginPlay();
	if (AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(this) : nullptr)
	{
		gameState->SetIsTradingPostBuilt(true);
	}
	SetupSubBuildingsDismantleRedirect();
	UpdateSubBuildingsVisibility();
}

void AQPBuildableTradingPost::EndPlay(const EEndPlayReason::Type reason)
{
	AQPGameState* const gameState = HasAuthority() && reason == EEndPlayReason::Destroyed ? AQPGameState::Find(this) : nullptr;
	if (gameState)
	{
		gameState->SetIsTradingPostBuilt(false);
	}
	Super::EndPlay(reason);
}

// What belongs to it.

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
			mGenerators.Add(CastChecked<AQPBuildableGenerator>(building));
		}
		else if (recipe == mDefaultStorageRecipe)
		{
			mStorage = building;
		}
		else if (recipe == mDefaultHubTerminalRecipe)
		{
			mHubTerminal = CastChecked<AQPBuildableHubTerminal>(building);
			mHubTerminal->SetTradingPost(this);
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
	out_childDismantleActors.Append({mStorage.Get(), mHubTerminal.Get(), mWorkBench.Get()});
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
}

void AQPBuildableTradingPost::OnRep_SubBuildings()
{
	SetupSubBuildingsDismantleRedirect();
	UpdateSubBuildingsVisibility();
}

// What is to be seen of it.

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

void AQPBuildableTradingPost::UpdateSubBuildingsVisibility()
{
	const auto show = [](AQPBuildable* building, bool isVisible)
	{
		if (IsValid(building) && building->HasActorBegunPlay() && !building->IsPlayingBuildEffect())
		{
			building->SetBuildableHiddenInGame(!isVisible);
		}
	};
	if (!HasActorBegunPlay())
	{
		return;
	}
	for (int32 index = 0; index < mGenerators.Num(); ++index)
	{
		show(mGenerators[index], GetGeneratorVisibility(index));
	}
	show(mStorage, GetStorageVisibility());
}
