#include "Holograms/Structures/QPTradingPostHologram.h"

#include "Buildables/QPFactoryLegsComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Framework/QPGameState.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"

void AQPTradingPostHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTradingPostHologram, mGeneratorHolograms);
	DOREPLIFETIME(AQPTradingPostHologram, mStorageHologram);
	DOREPLIFETIME(AQPTradingPostHologram, mHubTerminalHologram);
	DOREPLIFETIME(AQPTradingPostHologram, mWorkBenchHologram);
}

// Sub-buildings, such as the storage and the work bench

void AQPTradingPostHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	const AQPBuildableTradingPost* const post = GetDefaultBuildable<AQPBuildableTradingPost>();
	if (!post)
	{
		return;
	}
	for (int32 index = 0; index < int32(UE_ARRAY_COUNT(mGeneratorHolograms)); ++index)
	{
		mGeneratorHolograms[index] = SpawnSubBuilding(*FString::Printf(TEXT("Generator%d"), index),
			post->GetDefaultGeneratorRecipe(), hologramOwner, spawnLocation, post->GetGeneratorVisibilityLevel(index));
	}
	mStorageHologram = SpawnSubBuilding(
		TEXT("Storage"), post->GetDefaultStorageRecipe(), hologramOwner, spawnLocation, post->GetStorageVisibilityLevel());
	mHubTerminalHologram =
		SpawnSubBuilding(TEXT("HubTerminal"), post->GetDefaultHubTerminalRecipe(), hologramOwner, spawnLocation, 0);
	mWorkBenchHologram = SpawnSubBuilding(TEXT("WorkBench"), post->GetDefaultWorkBenchRecipe(), hologramOwner, spawnLocation, 0);
}

AQPHologram* AQPTradingPostHologram::SpawnSubBuilding(
	const TCHAR* name, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation, int32 visibilityLevel)
{
	AQPHologram* const child = SpawnChildHologramFromRecipe(this, name, recipe, hologramOwner, spawnLocation);
	if (!child)
	{
		return nullptr;
	}
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	child->HideHologram((intro ? intro->GetTradingPostLevel() : 0) >= visibilityLevel);
	if (AQPBuildableHologram* const building = Cast<AQPBuildableHologram>(child))
	{
		building->SetNeedsValidFloor(false);
	}
	return child;
}

USceneComponent* AQPTradingPostHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	const auto copyPlace = [&]
	{
		USceneComponent* const place =
			DuplicateComponent<USceneComponent>(attachParent, componentTemplate, componentName, attachSocketName);
		place->RegisterComponent();
		return place;
	};
	if (componentName == TEXT("Generator1Location") || componentName == TEXT("Generator2Location"))
	{
		mGeneratorLocations.Add(copyPlace());
	}
	else if (componentName == TEXT("StorageLocation"))
	{
		mStorageLocation = copyPlace();
	}
	else if (componentName == TEXT("HubTerminalLocation"))
	{
		mHubTerminalLocation = copyPlace();
	}
	else if (componentName == TEXT("WorkBenchLocation"))
	{
		mWorkBenchLocation = copyPlace();
	}
	return Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
}

void AQPTradingPostHologram::ConfigureMainMeshComponent(UStaticMeshComponent* mainMesh)
{
	const UBlueprintGeneratedClass* const content = Cast<UBlueprintGeneratedClass>(mBuildClass.Get());
	const USimpleConstructionScript* const script = content ? content->SimpleConstructionScript.Get() : nullptr;
	if (!script)
	{
		return;
	}
	for (const USCS_Node* const node : script->GetAllNodes())
	{
		if (UActorComponent* const legs = Cast<UQPFactoryLegsComponent>(node->GetActualComponentTemplate(content)))
		{
			SetupComponent(mainMesh, legs, node->GetVariableName(), node->AttachToName);
		}
	}
}

// Placement in each frame

void AQPTradingPostHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	OnHologramTransformUpdated();
}

void AQPTradingPostHologram::OnHologramTransformUpdated()
{
	Super::OnHologramTransformUpdated();
	const auto moveTo = [](AQPHologram* building, const USceneComponent* place)
	{
		if (IsValid(building) && place)
		{
			building->SetActorTransform(place->GetComponentTransform());
		}
	};
	for (int32 index = 0; index < FMath::Min(mGeneratorLocations.Num(), int32(UE_ARRAY_COUNT(mGeneratorHolograms))); ++index)
	{
		moveTo(mGeneratorHolograms[index], mGeneratorLocations[index]);
	}
	moveTo(mStorageHologram, mStorageLocation);
	moveTo(mHubTerminalHologram, mHubTerminalLocation);
	moveTo(mWorkBenchHologram, mWorkBenchLocation);
}

void AQPTradingPostHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	const AQPGameState* const gameState = AQPGameState::Find(this);
	if (gameState && gameState->IsTradingPostBuilt())
	{
		AddConstructDisqualifier(UQPCDUniqueBuilding::StaticClass());
	}
}

// Construction

void AQPTradingPostHologram::PreConfigureActor(AQPBuildable* inBuildable)
{
	Super::PreConfigureActor(inBuildable);
	const AQPBuildableTradingPost* const post = CastChecked<AQPBuildableTradingPost>(inBuildable);
	int32 generator = 0;
	for (AQPHologram* const child : mChildren)
	{
		AQPBuildableHologram* const building = Cast<AQPBuildableHologram>(child);
		if (building && building->GetRecipe() == post->GetDefaultGeneratorRecipe())
		{
			building->SetSuppressBuildEffect(!post->GetGeneratorVisibility(generator++));
		}
		else if (building && building->GetRecipe() == post->GetDefaultStorageRecipe())
		{
			building->SetSuppressBuildEffect(!post->GetStorageVisibility());
		}
	}
}

AActor* AQPTradingPostHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	TArray<AActor*> buildings;
	AActor* const post = Super::Construct(buildings, constructionID);
	CastChecked<AQPBuildableTradingPost>(post)->AddSubBuildings(buildings);
	out_children.Append(buildings);
	return post;
}
