#include "Progression/QPSchematicManager.h"

#include "Engine/AssetManager.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlock.h"
#include "Progression/QPUnlockSubsystem.h"
#include "VarnholtLog.h"

AQPSchematicManager* AQPSchematicManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetSchematicManager() : nullptr;
}

void AQPSchematicManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSchematicManager, mPurchasedSchematics);
}

void AQPSchematicManager::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	PopulateSchematicsLists();
}

void AQPSchematicManager::BeginPlay()
{
	Super::BeginPlay();
	AQPUnlockSubsystem* const unlocks = HasAuthority() ? AQPUnlockSubsystem::Get(GetWorld()) : nullptr;
	for (const TSubclassOf<UQPSchematic>& schematic : mPurchasedSchematics)
	{
		const bool isDue = unlocks && schematic;
		for (UQPUnlock* const unlock : isDue ? UQPSchematic::GetUnlocks(schematic) : TArray<UQPUnlock*>())
		{
			if (unlock)
			{
				unlock->Apply(unlocks);
			}
		}
	}
}

bool AQPSchematicManager::IsSchematicPurchased(TSubclassOf<UQPSchematic> schematicClass) const
{
	return mPurchasedSchematics.Contains(schematicClass);
}

void AQPSchematicManager::PopulateSchematicsLists()
{
	mAllSchematics.Empty();
	TArray<FAssetData> assets;
	UAssetManager::Get().GetPrimaryAssetDataList(UQPSchematic::StaticClass()->GetFName(), assets);
	for (const FAssetData& asset : assets)
	{
		FString classPath;
		if (!asset.GetTagValue(TEXT("GeneratedClass"), classPath))
		{
			UE_LOG(LogSchematics, Warning, TEXT("Failed to load schematic with path %s"), *asset.GetFullName());
			continue;
		}
		const TSubclassOf<UQPSchematic> schematic = Cast<UClass>(FSoftObjectPath(classPath).TryLoad());
		if (IsValid(schematic.Get()))
		{
			mAllSchematics.Add(schematic);
		}
	}
}
