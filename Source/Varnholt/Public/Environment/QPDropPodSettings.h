#pragma once

#include "Settings/QPSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPDropPodSettings.generated.h"

class UQPItemDescriptor;

UENUM(BlueprintType)
enum class EQPDropPodDebrisRarity : uint8
{
	None = 0,
	Common = 1,
	Uncommon = 2,
	Rare = 3
};

/** An item that may lie at a crash site. The amounts are fractions of a full stack. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDropPodDebrisItemEntry
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSoftClassPtr<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere)
	float MinStackSize = 0.f;
	UPROPERTY(EditAnywhere)
	float MaxStackSize = 0.f;
};

/** Items of one rarity, and the range for how many of them are spawned. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDropPodDebrisGroup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	EQPDropPodDebrisRarity Rarity = EQPDropPodDebrisRarity::None;
	UPROPERTY(EditAnywhere)
	int32 MinItems = 0;
	UPROPERTY(EditAnywhere)
	int32 MaxItems = 0;
	UPROPERTY(EditAnywhere)
	TArray<FQPDropPodDebrisItemEntry> ItemPool;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDropPodDebrisPackage
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<FQPDropPodDebrisGroup> ItemGroups;
};

/** Settings for the cargo that lies around drop pods. */
UCLASS()
class VARNHOLT_API UQPDropPodSettings : public UQPSettings
{
	GENERATED_BODY()
public:
	static const UQPDropPodSettings* Get();

	/** Packages of debris. Each drop pod selects one by its index (mDebrisTier). */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPDropPodDebrisPackage> mDebrisPackageTiers;
};
