#include "Framework/QPWorldSettings.h"

#include "AkAudioEvent.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/SkyAtmosphereComponent.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/PlacedActors.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/QPAmbientVolume.h"
#include "Environment/QPAtmosphereVolume.h"
#include "Environment/QPAudioVolumeSubsystem.h"
#include "Environment/QPEnvironmentSettings.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Environment/QPWaterVolume.h"
#include "Framework/QPSubsystemClasses.h"
#include "Interface/QPPhotoModeManager.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMinimapCaptureActor.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Crc.h"
#include "Misc/Parse.h"
#include "Settings/QPGameUserSettings.h"
#include "UObject/Package.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"

namespace
{
	/** Returns false outside of game worlds, and if the process does not render anything. */
	bool ShouldShowConveyorItems(const UWorld& world)
	{
		static const bool isDrawingOff = FParse::Param(FCommandLine::Get(), TEXT("nullrhi"));
		return world.IsGameWorld() && (!IsRunningCommandlet() || IsAllowCommandletRendering()) && !isDrawingOff;
	}
}

AQPWorldSettings::AQPWorldSettings()
{
	bNetLoadOnClient = true;
}

AQPWorldSettings* AQPWorldSettings::Get(const UObject* worldContext)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	return world ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
}

template <typename T>
void AQPWorldSettings::SpawnSubsystem(TObjectPtr<T>& out_spawnedSubsystem, UClass* type, FName name)
{
	if (GetLevel() != GetWorld()->PersistentLevel)
	{
		return;
	}
	if (out_spawnedSubsystem)
	{
		UE_LOG(LogGame, Error, TEXT("AQPWorldSettings::SpawnSubsystem failed for '%s', already spawned or loaded."),
			*name.ToString());
		return;
	}
	if (!type || !type->IsChildOf(AInfo::StaticClass()))
	{
		UE_LOG(LogGame, Error, TEXT("AQPWorldSettings::SpawnSubsystem failed for '%s', no class given."), *name.ToString());
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Name = name;
	parameters.Owner = this;
	// Each client spawns its own copy of the subsystem. With this flag, the network code finds that copy by name.
	parameters.CustomPreSpawnInitalization = [](AActor* subsystem) { subsystem->bNetStartup = true; };
	out_spawnedSubsystem =
		CastChecked<T>(GetWorld()->SpawnActor(type, nullptr, nullptr, parameters), ECastCheckedType::NullAllowed);
	check(out_spawnedSubsystem);
}

void AQPWorldSettings::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	const UQPSubsystemClasses& classes = *UQPSubsystemClasses::Get();
	if (!mFoliageRemovalSubsystem)
	{
		SpawnSubsystem(
			mFoliageRemovalSubsystem, classes.mFoliageRemovalSubsystemClass.LoadSynchronous(), TEXT("FoliageRemovalSubsystem"));
	}
	SpawnSubsystem(mAudioVolumeSubsystem, AQPAudioVolumeSubsystem::StaticClass(), TEXT("AudioVolumeSubsystem"));
	SpawnSubsystem(mBuildableSubsystem, classes.mBuildableSubsystemClass, TEXT("BuildableSubsystem"));
	SpawnSubsystem(
		mLightweightBuildableSubsystem, classes.mLightweightBuildableSubsystemClass, TEXT("LightweightBuildableSubsystem"));
	SpawnSubsystem(mPhotoModeManager, classes.mPhotoModeManagerClass.LoadSynchronous(), TEXT("PhotoModeManager"));
	if (!mTimeOfDaySubsystem)
	{
		SpawnSubsystem(mTimeOfDaySubsystem, classes.mTimeSubsystemClass.LoadSynchronous(), TEXT("TimeSubsystem"));
	}
	if (ShouldShowConveyorItems(*GetWorld()))
	{
		SpawnSubsystem(
			mConveyorItemSubsystem, classes.mConveyorItemSubsystemClass.LoadSynchronous(), TEXT("ConveyorItemSubsystem"));
	}
}

void AQPWorldSettings::NotifyBeginPlay()
{
	const bool hadBegun = GetWorld()->HasBegunPlay();
	Super::NotifyBeginPlay();
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!hadBegun && settings)
	{
		// Each world has its own material parameters, to which the player's options have not been applied yet.
		settings->ApplyHologramColoursToCollectionParameterInstance(this);
		settings->UpdateFoliageLoadingDistance(this);
		settings->UpdatePaniniFOVScaling();
	}
}

// Sky actors, world bounds and world partition cells

template <typename T>
static T* FindLoaded(const TSoftObjectPtr<T>& actor)
{
	T* const loaded = actor.Get();
	return IsValid(loaded) ? loaded : nullptr;
}

AExponentialHeightFog* AQPWorldSettings::GetExponentialHeightFog() const
{
	return FindLoaded(mExponentialHeightFog);
}

ASkyAtmosphere* AQPWorldSettings::GetSkyAtmosphere() const
{
	return FindLoaded(mSkyAtmosphere);
}

AQPSkySphere* AQPWorldSettings::GetSkySphere() const
{
	return FindLoaded(mSkySphere);
}

void AQPWorldSettings::UpdateWorldBounds()
{
	const UMaterialParameterCollection* const parameters = UQPEnvironmentSettings::GetWorldBoundsParameters();
	UMaterialParameterCollectionInstance* const instance =
		parameters ? GetWorld()->GetParameterCollectionInstance(parameters) : nullptr;
	if (instance)
	{
		FVector2D min;
		FVector2D max;
		UQPMapFunctionLibrary::GetWorldBounds(this, min, max);
		const FVector2D size = max - min;
		instance->SetVectorParameterValue(TEXT("Min2D"), FLinearColor(float(min.X), float(min.Y), 0.f, 1.f));
		instance->SetVectorParameterValue(TEXT("Bounds2D"), FLinearColor(float(size.X), float(size.Y), 0.f, 1.f));
	}
}

static uint32 GoOnHashing(const FString& text, uint32 hash)
{
	return FCrc::MemCrc32(*text, text.Len() * sizeof(TCHAR), hash);
}

void AQPWorldSettings::DescribeCells()
{
	const UWorldPartition* const partition = GetWorld()->GetWorldPartition();
	if (!partition || !partition->GetRuntimeHash() || !SaveGameValidationData.Grids.IsEmpty())
	{
		return;
	}
	TMap<FName, FWPCellIdentifier> cells;
	// The actors of the map itself are always loaded. They count as a cell without a name.
	cells.Add(GetWorld()->GetPackage()->GetFName(), FWPCellIdentifier());
	partition->GetRuntimeHash()->ForEachStreamingCells(
		[&](const UWorldPartitionRuntimeCell* cell)
		{
			const FName grid(*FString::Printf(TEXT("Grid%d"), cell->Grid));
			cells.Add(cell->LevelPackage, {grid, cell->GetFName()});
			SaveGameValidationData.Grids.FindOrAdd(grid).CellHashes.Add(cell->GetFName(), 0);
			return true;
		});
	ForEachPlacedActor(*GetWorld(), *AActor::StaticClass(),
		[&](const FPlacedActor& actor)
		{
			const FWPCellIdentifier* const cell = cells.Find(FName(*actor.Path.GetLongPackageName()));
			const FString path = actor.Path.GetSubPathString();
			if (!cell)
			{
				return;
			}
			UE_CLOG(WPActorCellMapping.Contains(path), LogSave, Warning,
				TEXT("%s stands in more than one cell. When the map changes, saves cannot tell them apart"), *path);
			WPActorCellMapping.Add(path, *cell);
			if (!cell->CellName.IsNone())
			{
				uint32& hash = SaveGameValidationData.Grids[cell->GridName].CellHashes[cell->CellName];
				hash = GoOnHashing(path + actor.Class->GetName(), hash);
			}
		});
	for (auto& [gridName, grid] : SaveGameValidationData.Grids)
	{
		for (const auto& [cellName, hash] : grid.CellHashes)
		{
			grid.GridHash = GoOnHashing(FString::Printf(TEXT("%s %u"), *cellName.ToString(), hash), grid.GridHash);
		}
	}
}

void AQPWorldSettings::GatherDependencies_Implementation(TArray<UObject*>&)
{
	checkNoEntry();
}
