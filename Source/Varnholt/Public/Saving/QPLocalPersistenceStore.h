#pragma once

#include "Tickable.h"
#include "UObject/Object.h"
#include "QPLocalPersistenceStore.generated.h"

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPLocalPersistenceStoreEntry
{
	GENERATED_BODY()

	/** In seconds. An entry with 0 or less never expires. */
	UPROPERTY(BlueprintReadWrite)
	float ValidTime = 0.f;
	UPROPERTY(BlueprintReadWrite)
	TArray<FString> StringData;
	UPROPERTY(BlueprintReadWrite)
	TArray<float> NumberData;
	UPROPERTY(BlueprintReadWrite)
	TArray<TObjectPtr<UObject>> ObjectData;
	/** Platform time at which the entry was stored, in seconds. */
	double StoreTime = 0;
};

/** Stores data that UI screens share across map changes. Exists only in memory. Game thread only. */
UCLASS()
class VARNHOLT_API UQPLocalPersistenceStore : public UObject, public FTickableGameObject
{
	GENERATED_BODY()
public:
	/** Returns false if the entry exists and overwrite is false. */
	UFUNCTION(BlueprintCallable)
	bool StoreData(const FString& key, const FQPLocalPersistenceStoreEntry& data, bool overwrite);
	UFUNCTION(BlueprintCallable)
	bool GetStoredData(const FString& key, FQPLocalPersistenceStoreEntry& out_data) const;
	UFUNCTION(BlueprintCallable)
	bool RemoveStoredData(const FString& key);

	void Tick(float deltaTime) override;
	ETickableTickType GetTickableTickType() const override
	{
		return IsTemplate() ? ETickableTickType::Never : ETickableTickType::Always;
	}
	bool IsTickableWhenPaused() const override { return true; }
	TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(UQPLocalPersistenceStore, STATGROUP_Tickables); }

private:
	UPROPERTY()
	TMap<FString, FQPLocalPersistenceStoreEntry> mLocalStore;
	uint64 mLastTickedFrame = UINT64_MAX;
};
