// Records how the memory of the largest graphics resources changes from frame to frame, and writes it to a CSV file.

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "HAL/FileManager.h"
#include "HAL/IConsoleManager.h"
#include "Misc/DateTime.h"
#include "Misc/FileHelper.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/Paths.h"
#include "Templates/UniquePtr.h"
#include "TimerManager.h"

namespace
{
	/** Collects the sizes of resources. The engine writes them only to the log, in the category RHIResources. */
	class FResourceMemoryCollector final : public FOutputDevice
	{
	public:
		FResourceMemoryCollector() { GLog->AddOutputDevice(this); }
		~FResourceMemoryCollector() override { GLog->RemoveOutputDevice(this); }

		void BeginStep() { KnownInStep.Reset(); }
		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName& category) override
		{
			static const FName Resources(TEXT("RHIResources"));
			if (category != Resources)
			{
				return;
			}
			TArray<FString> lines, fields;
			FString(text).ParseIntoArrayLines(lines);
			for (const FString& line : lines)
			{
				constexpr int32 SizeField = 2;
				line.ParseIntoArray(fields, TEXT(","), false);
				if (!line.StartsWith(TEXT("Name")) && fields.Num() > SizeField && !KnownInStep.Contains(fields[0]))
				{
					KnownInStep.Add(fields[0]);
					Samples.FindOrAdd(fields[0]).Add(float(FCString::Atod(*fields[SizeField])));
				}
			}
		}
		/** Returns one line for each resource: its name, then its samples. */
		FString GetTable() const
		{
			constexpr int32 FractionalDigits = 3;
			FString table;
			for (const auto& [name, samples] : Samples)
			{
				table += name;
				for (const float sample : samples)
				{
					table += TEXT(",") + FString::SanitizeFloat(sample, FractionalDigits);
				}
				table += TEXT("\n");
			}
			return table;
		}

	private:
		TSet<FString> KnownInStep;
		TMap<FString, TArray<float>> Samples;
	};

	TUniquePtr<FResourceMemoryCollector> Collector;
	int32 Depth = 0;
	/** Number of the current capture. A step that an earlier capture has scheduled has a lower number, and is ignored. */
	int32 CaptureNumber = 0;

	void CaptureStep(UWorld* world)
	{
		UE_LOG(LogTemp, Warning, TEXT("Depth: %d"), Depth);
		GEngine->Exec(nullptr, TEXT("rhi.DumpResourceMemory 50 -csv"), *GLog);
		if (Collector)
		{
			++Depth;
			world->GetTimerManager().SetTimerForNextTick(
				[world, number = CaptureNumber]
				{
					if (number != CaptureNumber)
					{
						return;
					}
					if (Collector)
					{
						Collector->BeginStep();
					}
					CaptureStep(world);
				});
		}
	}

	void Start(UWorld* world)
	{
		if (Collector)
		{
			UE_LOG(LogTemp, Warning, TEXT("A capture is running already"));
			return;
		}
		Depth = 0;
		if (world)
		{
			Collector = MakeUnique<FResourceMemoryCollector>();
			++CaptureNumber;
			CaptureStep(world);
		}
	}

	void Stop()
	{
		UE_LOG(LogTemp, Warning, TEXT("Capture depth is %d"), Depth);
		const TUniquePtr<FResourceMemoryCollector> collector = MoveTemp(Collector);
		if (!collector)
		{
			return;
		}
		const FString path =
			FString::Printf(TEXT("%sZRT_rhiDumpResourceMemory-%s.csv"), *FPaths::ProfilingDir(), *FDateTime::Now().ToString());
		if (FFileHelper::SaveStringToFile(
				collector->GetTable(), *path, FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM, FILEWRITE_AllowRead))
		{
			UE_LOG(LogTemp, Warning, TEXT("Wrote CSV File to %s."), *path);
		}
	}

	const FAutoConsoleCommandWithWorld StartCommand(TEXT("ZRT.rhi.DumpResourceMemory.Start"),
		TEXT("Dump RHI resource memory over time"), FConsoleCommandWithWorldDelegate::CreateStatic(&Start));
	const FAutoConsoleCommandWithWorld StopCommand(TEXT("ZRT.rhi.DumpResourceMemory.Stop"), TEXT("Disabled RHI Capture"),
		FConsoleCommandWithWorldDelegate::CreateLambda([](UWorld*) { Stop(); }));
}
