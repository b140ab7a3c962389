#include "AkAudioDevice.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPTestManager.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "FactoryTick/PoolRoot.h"
#include "Interface/QPHUD.h"
#include "Map/QPMapManager.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "VarnholtLog.h"
#include "Vehicles/QPWheeledVehicle.h"

// Debug texts over the game, for the categories of the console command "ShowDebug".

namespace
{
	/** Debug categories, and the class of the actors that write debug text while one of these categories is on. */
	struct FDebugWriters
	{
		TArray<FName> Categories;
		UClass* Class;
		/** Name for the warning that the world has no such actor, for example "pipe subsystem". Null for no warning. */
		const TCHAR* Missing;
		/** True to show only the debug texts of these actors, without those of the base class AHUD. */
		bool bIsAlone;
	};

	const TArray<FDebugWriters>& GetDebugWriters()
	{
		static const TArray<FDebugWriters> writers = {
			{{"PipeNetworks", "PipeProbing", "PipeDetails", "PipePressure", "PipePressureGroups", "PipeDeltaPressure", "PipeFlow",
				 "PipeMoveToOverfillRatio"},
				AQPPipeSubsystem::StaticClass(), TEXT("pipe subsystem"), true},
			{{"Circuits"}, AQPCircuitSubsystem::StaticClass(), TEXT("circuit subsystem"), true},
			{{"Trains", "TrainCouplers", "Tracks", "Stations", "TrainSignals", "TrainScheduler", "TrainReservations"},
				AQPRailroadSubsystem::StaticClass(), TEXT("railroad subsystem"), true},
			{{"SelfDriving"}, AQPWheeledVehicle::StaticClass(), nullptr, true},
			{{"Factory", "FactoryConnections"}, AQPBuildableSubsystem::StaticClass(), TEXT("buildable subsystem"), true},
			{{"Radiation", "RadiationSpheres"}, AQPRadioactivitySubsystem::StaticClass(), TEXT("radioactivity subsystem"), true},
			{{"ResourceSink"}, AQPResourceSinkSubsystem::StaticClass(), TEXT("resource sink subsystem"), true},
			{{"Pooler"}, APoolRoot::StaticClass(), nullptr, false},
			{{"MapMarkers", "FogOfWar"}, AQPMapManager::StaticClass(), TEXT("map manager"), true},
			{{"BlueprintProxy"}, AQPBlueprintProxy::StaticClass(), nullptr, false},
			{{"TestManager"}, AQPTestManager::StaticClass(), nullptr, false},
			{{"TimeOfDay"}, AQPTimeOfDaySubsystem::StaticClass(), nullptr, false},
			{{"CentralStorage"}, AQPCentralStorageSubsystem::StaticClass(), TEXT("central storage subsystem"), true},
		};
		return writers;
	}

	void WritePower(UWorld* world, UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
	{
		for (TActorIterator<AActor> it(world); it; ++it)
		{
			if (it->IsA<AQPBuildableWire>())
			{
				it->DisplayDebug(canvas, info, yl, yPos);
				continue;
			}
			it->ForEachComponent<UQPPowerInfoComponent>(
				false, [&](UQPPowerInfoComponent* power) { power->DisplayDebug(canvas, info, yl, yPos); });
			it->ForEachComponent<UQPPowerConnectionComponent>(false,
				[&](const UQPPowerConnectionComponent* connection)
				{
					canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("%s: circuit %d, %d wires"),
						*connection->GetName(), connection->GetCircuitID(), connection->GetNumConnections()));
				});
		}
	}

	/** Writes the playing sounds to the canvas. Returns false if both debug displays for sounds are switched off. */
	bool WriteSounds(const UWorld* world, UCanvas* canvas, const FDebugDisplayInfo& info)
	{
		const bool showReach = info.IsDisplayOn(TEXT("AkAudioSourceAttenuations"));
		const bool isWanted = showReach || info.IsDisplayOn(TEXT("AkAudioSources"));
		if (const FAkAudioDevice* const device = isWanted ? FAkAudioDevice::Get() : nullptr)
		{
			device->DisplayDebug(world, canvas, showReach);
		}
		return isWanted;
	}
}

void AQPHUD::ShowDebugInfo(float& yl, float& yPos)
{
	if (!DebugCanvas)
	{
		Super::ShowDebugInfo(yl, yPos);
		return;
	}
	UWorld* const world = GetWorld();
	const FDebugDisplayInfo info(DebugDisplay, ToggledDebugCategories);
	bool isAlone = WriteSounds(world, DebugCanvas, info);
	for (const FDebugWriters& writers : GetDebugWriters())
	{
		if (!writers.Categories.ContainsByPredicate([&info](const FName& category) { return info.IsDisplayOn(category); }))
		{
			continue;
		}
		int32 numWriters = 0;
		for (TActorIterator<AActor> it(world, writers.Class); it; ++it)
		{
			it->DisplayDebug(DebugCanvas, info, yl, yPos);
			++numWriters;
		}
		if (numWriters == 0 && writers.Missing)
		{
			UE_LOG(LogGame, Warning, TEXT("ShowDebugInfo cannot display anything, no %s found."), writers.Missing);
		}
		// Hides the texts of the base class AHUD if these actors have written theirs. The map manager always hides them.
		isAlone |= writers.bIsAlone && (numWriters > 0 || writers.Class == AQPMapManager::StaticClass());
	}
	if (info.IsDisplayOn(TEXT("Power")))
	{
		WritePower(world, DebugCanvas, info, yl, yPos);
	}
	if (!isAlone)
	{
		Super::ShowDebugInfo(yl, yPos);
	}
}
