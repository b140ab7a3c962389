#pragma once

#include "Containers/Map.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Subsystems/EngineSubsystem.h"
#include "UObject/ScriptDelegates.h"
#include "DebugSettings.generated.h"

/** By names; one name may stand for a value of each kind. */
USTRUCT()
struct FSettingsData
{
	GENERATED_BODY()

	/** The whole file. What is damaged loses all from there on. */
	friend FArchive& operator<<(FArchive& archive, FSettingsData& data);

	TMap<FName, bool> Bools;
	TMap<FName, int64> Ints;
	TMap<FName, float> Floats;
	TMap<FName, FString> Strings;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FSettingChanged, FName, Key);

/**
 * What developers want to find as they left it: switches and values by name, on this machine, whatever game is played.
 *
 * Each change rewrites the file at once. Game thread.
 */
UCLASS()
class VARNHOLT_API UDebugSettings : public UObject
{
	GENERATED_BODY()
public:
	~UDebugSettings() override;
	void PostInitProperties() override;

	/** Null while there is no engine. */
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
	/** All values of that name. The file has them until something else is set, or the engine ends. */
	void Remove(FName Key);

	/** What is there stays when there is no file. */
	void Load();
	void Save();
	/** Into the log, for those who raise LogDebugSettings. */
	void Dump(const FString& Label) const;
	void Shutdown();

	UPROPERTY(BlueprintAssignable)
	FSettingChanged SettingChanged;

private:
	/** It has been stored. */
	void HandleChanged(FName key);

	FSettingsData Data;
	FString DataPath;
	/** Something was removed since it was written, or it could not be written. */
	bool IsFileOutdated = false;
};

/** Keeps the settings for as long as the engine runs. */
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

/** The settings for content. Without an engine, defaults are all there is. */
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
