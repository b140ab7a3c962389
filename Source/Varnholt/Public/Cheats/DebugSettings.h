#pragma once

#include "Containers/Map.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Subsystems/EngineSubsystem.h"
#include "UObject/ScriptDelegates.h"
#include "DebugSettings.generated.h"

/** Values by name. A name can have one value of each type. */
USTRUCT()
struct FSettingsData
{
	GENERATED_BODY()

	/** Reads or writes the whole file. In a damaged file, everything behind the damage is lost. */
	friend FArchive& operator<<(FArchive& archive, FSettingsData& data);

	TMap<FName, bool> Bools;
	TMap<FName, int64> Ints;
	TMap<FName, float> Floats;
	TMap<FName, FString> Strings;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FSettingChanged, FName, Key);

/**
 * Switches and values for debugging. Stored by name on this computer, not in saves.
 *
 * Each change writes the whole file immediately. Game thread only.
 */
UCLASS()
class VARNHOLT_API UDebugSettings : public UObject
{
	GENERATED_BODY()
public:
	~UDebugSettings() override;
	void PostInitProperties() override;

	/** Null while the engine is not running. */
	UFUNCTION(BlueprintPure)
	static UDebugSettings* Get();

	bool GetBool(FName Key, bool bDefault) const;
	int64 GetInt(FName Key, int64 Default) const;
	float GetFloat(FName Key, float Default) const;
	FString GetString(FName Key, const FString& Default) const;

	void SetBool(FName Key, bool bValue);
	void SetInt(FName Key, int64 Value);
	void SetFloat(FName Key, float Value);
	void SetString(FName Key, const FString& Value);
	/** Removes all values with this name. Does not write the file immediately. */
	void Remove(FName Key);

	/** Reads the values from the file. If there is no file, the current values stay. */
	void Load();
	void Save();
	/** Logs all values. They are only visible if the verbosity of LogDebugSettings was raised. */
	void Dump(const FString& Label) const;
	void Shutdown();

	UPROPERTY(BlueprintAssignable)
	FSettingChanged SettingChanged;

private:
	/** Called after the value was stored. */
	void HandleChanged(FName key);

	FSettingsData Data;
	FString DataPath;
	/** True if Data has changes that are not in the file. */
	bool IsFileOutdated = false;
};

/** Owns the settings while the engine runs. */
UCLASS()
class VARNHOLT_API UDebugSettingsSubsystem : public UEngineSubsystem
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;

	UDebugSettings* GetDebugSettings() const { return DebugSettings; }

private:
	UPROPERTY()
	TObjectPtr<UDebugSettings> DebugSettings;
};

/** Lets Blueprints read and change the debug settings. */
UCLASS()
class VARNHOLT_API UBPFLDebugSettings : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static bool GetDebugBool(FName Key, bool bDefault);
	UFUNCTION(BlueprintPure)
	static float GetDebugFloat(FName Key, float Default);
	UFUNCTION(BlueprintPure)
	static int64 GetDebugInt(FName Key, int64 Default);
	UFUNCTION(BlueprintPure)
	static FString GetDebugString(FName Key, const FString& Default);

	UFUNCTION(BlueprintCallable)
	static void SetDebugBool(FName Key, bool bValue);
	UFUNCTION(BlueprintCallable)
	static void SetDebugFloat(FName Key, float Value);
	UFUNCTION(BlueprintCallable)
	static void SetDebugInt(FName Key, int64 Value);
	UFUNCTION(BlueprintCallable)
	static void SetDebugString(FName Key, const FString& Value);
};
