#include "Framework/QPWorldSettings.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPAudioVolumeSubsystem.h"
#include "Environment/QPFoliageRemovalSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPSubsystemClasses.h"
#include "Interface/QPPhotoModeManager.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Parse.h"
#include "VarnholtLog.h"

namespace
{
	/** Items on belts are shown where there is somebody to see them. */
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
