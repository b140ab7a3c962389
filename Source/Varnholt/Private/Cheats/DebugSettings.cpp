#include "Cheats/DebugSettings.h"

#include "Engine/Engine.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Serialization/ObjectAndNameAsStringProxyArchive.h"
#include "VarnholtLog.h"

FArchive& operator<<(FArchive& archive, FSettingsData& data)
{
	// Bools are stored as 32-bit numbers. A file may contain any number, and all except 0 count as true. Reading a bool directly would
	// reject numbers other than 0 and 1 as damage.
	TMap<FName, uint32> words;
	for (const auto& [key, value] : data.Bools)
	{
		words.Add(key, value ? 1 : 0);
	}
	archive << data.Floats << words;
	if (archive.IsLoading())
	{
		data.Bools.Empty();
		for (const auto& [key, word] : words)
		{
			data.Bools.Add(key, word != 0);
		}
	}
	return archive << data.Ints << data.Strings;
}

UDebugSettings::~UDebugSettings()
{
	UE_LOG(LogDebugSettings, VeryVerbose, TEXT("~DebugSettings"));
}

void UDebugSettings::PostInitProperties()
{
	Super::PostInitProperties();
	if (!IsTemplate())
	{
		DataPath = FPaths::ProjectSavedDir() / TEXT("DebugUI") / TEXT("Settings.data");
		Load();
	}
}

UDebugSettings* UDebugSettings::Get()
{
	const UDebugSettingsSubsystem* const owner = GEngine ? GEngine->GetEngineSubsystem<UDebugSettingsSubsystem>() : nullptr;
	return owner ? owner->GetDebugSettings() : nullptr;
}

// Values

template <typename T>
static T FindOr(const TMap<FName, T>& values, FName key, const T& byDefault)
{
	const T* const value = values.Find(key);
	return value ? *value : byDefault;
}

bool UDebugSettings::GetBool(FName Key, bool bDefault) const
{
	return FindOr(Data.Bools, Key, bDefault);
}

int64 UDebugSettings::GetInt(FName Key, int64 Default) const
{
	return FindOr(Data.Ints, Key, Default);
}

float UDebugSettings::GetFloat(FName Key, float Default) const
{
	return FindOr(Data.Floats, Key, Default);
}

FString UDebugSettings::GetString(FName Key, const FString& Default) const
{
	return FindOr(Data.Strings, Key, Default);
}

void UDebugSettings::SetBool(FName Key, bool bValue)
{
	Data.Bools.Add(Key, bValue);
	HandleChanged(Key);
}

void UDebugSettings::SetInt(FName Key, int64 Value)
{
	Data.Ints.Add(Key, Value);
	HandleChanged(Key);
}

void UDebugSettings::SetFloat(FName Key, float Value)
{
	Data.Floats.Add(Key, Value);
	HandleChanged(Key);
}

void UDebugSettings::SetString(FName Key, const FString& Value)
{
	Data.Strings.Add(Key, Value);
	HandleChanged(Key);
}

void UDebugSettings::HandleChanged(FName key)
{
	SettingChanged.Broadcast(key);
	Save();
}

void UDebugSettings::Remove(FName Key)
{
	Data.Bools.Remove(Key);
	Data.Ints.Remove(Key);
	Data.Floats.Remove(Key);
	Data.Strings.Remove(Key);
	IsFileOutdated = true;
}

// Reading and writing the file

void UDebugSettings::Load()
{
	TArray<uint8> bytes;
	if (FPaths::FileExists(DataPath) && FFileHelper::LoadFileToArray(bytes, *DataPath))
	{
		FMemoryReader reader(bytes, true);
		FObjectAndNameAsStringProxyArchive archive(reader, false);
		archive << Data;
	}
	Dump(TEXT("Load"));
}

void UDebugSettings::Save()
{
	Dump(TEXT("Save"));
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes, true);
	FObjectAndNameAsStringProxyArchive archive(writer, false);
	archive << Data;
	IsFileOutdated = !FFileHelper::SaveArrayToFile(bytes, *DataPath);
}

void UDebugSettings::Shutdown()
{
	// Only writes if necessary, because a server may run in a write-protected folder.
	if (IsFileOutdated)
	{
		Save();
	}
}

template <typename T, typename Function>
static void DumpValues(const TCHAR* heading, const TMap<FName, T>& values, Function toText)
{
	constexpr int32 Column = 20;
	UE_LOG(LogDebugSettings, VeryVerbose, TEXT("    %s"), heading);
	for (const auto& [key, value] : values)
	{
		UE_LOG(LogDebugSettings, VeryVerbose, TEXT("        %s %s"), *key.ToString().RightPad(Column), *toText(value));
	}
}

void UDebugSettings::Dump(const FString& Label) const
{
	UE_LOG(LogDebugSettings, Verbose, TEXT("%s"), *Label);
	if (UE_LOG_ACTIVE(LogDebugSettings, VeryVerbose))
	{
		DumpValues(TEXT("Bools"), Data.Bools, [](bool value) { return FString(value ? TEXT("true") : TEXT("false")); });
		DumpValues(TEXT("Ints"), Data.Ints, [](int64 value) { return LexToString(value); });
		DumpValues(TEXT("Floats"), Data.Floats, [](float value) { return FString::Printf(TEXT("%f"), value); });
		DumpValues(TEXT("Strings"), Data.Strings, [](const FString& value) { return value; });
	}
}

// Subsystem

void UDebugSettingsSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	DebugSettings = NewObject<UDebugSettings>(this);
}

void UDebugSettingsSubsystem::Deinitialize()
{
	if (UDebugSettings* const settings = Exchange(DebugSettings, nullptr))
	{
		settings->Shutdown();
	}
	Super::Deinitialize();
}

// Function library

bool UBPFLDebugSettings::GetDebugBool(FName Key, bool bDefault)
{
	const UDebugSettings* const settings = UDebugSettings::Get();
	return settings ? settings->GetBool(Key, bDefault) : bDefault;
}

float UBPFLDebugSettings::GetDebugFloat(FName Key, float Default)
{
	const UDebugSettings* const settings = UDebugSettings::Get();
	return settings ? settings->GetFloat(Key, Default) : Default;
}

int64 UBPFLDebugSettings::GetDebugInt(FName Key, int64 Default)
{
	const UDebugSettings* const settings = UDebugSettings::Get();
	return settings ? settings->GetInt(Key, Default) : Default;
}

FString UBPFLDebugSettings::GetDebugString(FName Key, const FString& Default)
{
	const UDebugSettings* const settings = UDebugSettings::Get();
	return settings ? settings->GetString(Key, Default) : Default;
}

void UBPFLDebugSettings::SetDebugBool(FName Key, bool bValue)
{
	if (UDebugSettings* const settings = UDebugSettings::Get())
	{
		settings->SetBool(Key, bValue);
	}
}

void UBPFLDebugSettings::SetDebugFloat(FName Key, float Value)
{
	if (UDebugSettings* const settings = UDebugSettings::Get())
	{
		settings->SetFloat(Key, Value);
	}
}

void UBPFLDebugSettings::SetDebugInt(FName Key, int64 Value)
{
	if (UDebugSettings* const settings = UDebugSettings::Get())
	{
		settings->SetInt(Key, Value);
	}
}

void UBPFLDebugSettings::SetDebugString(FName Key, const FString& Value)
{
	if (UDebugSettings* const settings = UDebugSettings::Get())
	{
		settings->SetString(Key, Value);
	}
}
