#pragma once

#include "Tickable.h"
#include "UObject/Object.h"
#include "QPLocalPersistenceStore.generated.h"

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPLocalPersistenceStoreEntry
{
	GENERATED_BODY()

	/** Seconds; 0 and below for ever. */
	UPROPERTY(BlueprintReadWrite)
	float ValidTime = 0.f;
	UPROPERTY(BlueprintReadWrite)
	TArray<FString> StringData;
	UPROPERTY(BlueprintReadWrite)
	TArray<float> NumberData;
	UPROPERTY(BlueprintReadWrite)
	TArray<TObjectPtr<UObject>> ObjectData;
	/** By the clock of the machine. */
	double StoreTime = 0;
};

/** What screens remember for one another across changes of the map. Lives in memory only. Game thread. */
UCLASS()
class VARNHOLT_API UQPLocalPersistenceStore : public UObject, public FTickableGameObject
{
	GENERATED_BODY()
public:
	/** False when there is such an entry and it is to stay. */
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
