#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "Math/Interval.h"
#include "Resources/QPResourceTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPResourceSettings.generated.h"

class AActor;
class UCurveFloat;
class UQPResourceDescriptor;
class UStaticMesh;
enum class EStackSize : uint8;

/** A resource that deposits can contain, and its probability. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceDepositPackage
{
	GENERATED_BODY()

	/** Probability of this resource, relative to the other resources in the table. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float DropChance = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPResourceDescriptor> ResourceClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MinAmount = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MaxAmount = 0;
	/** Only returned by AQPResourceDeposit::GetMineAmount. Players get AQPResourceNode::GetNumResourcesPerExtract items at a time. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MiningAmount = 0;
};

/** Tables for nodes, deposits and stack sizes. All values come from the configuration. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPResourceSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPResourceSettings* Get() { return GetDefault<UQPResourceSettings>(); }

	/** Chooses a random row, weighted by DropChance. If canBeRadioactive is false, only uses the rows before the first radioactive one. */
	UFUNCTION(BlueprintCallable)
	static const FResourceDepositPackage& GetRandomResourceDepositData(int32& out_index, bool canBeRadioactive);
	/** Returns the first row with this resource. If there is none, out_index is -1, and the returned row must not be used. */
	UFUNCTION(BlueprintCallable)
	static const FResourceDepositPackage& GetResourceDepositDataFromClass(
		TSubclassOf<UQPResourceDescriptor> resourceClass, int32& out_index, const UObject* worldContext);

	/** Returns the number of items in a full stack of this size. -1 if the settings do not define the size. */
	UFUNCTION(BlueprintCallable)
	int32 GetStackSizeFromEnum(EStackSize stackSize) const;

	UPROPERTY(EditAnywhere, Config)
	TArray<FResourceDepositPackage> mResourceDepositTable;
	/** Minimum and maximum number of items in a node, for each value of EResourceAmount except RA_Infinite. */
	UPROPERTY(EditAnywhere, Config)
	FInt32Interval mResourceAmount[int32(EResourceAmount::RA_Infinite)];
	/** Extraction speed by purity. 1 is the normal speed. */
	UPROPERTY(EditAnywhere, Config)
	float mPurityMultiplier[int32(EResourcePurity::RP_MAX)] = {};
	/** Resource that is extracted from water volumes. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPResourceDescriptor> mWaterResourceDescriptor;
	/** Mesh of items that have none of their own. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UStaticMesh> mDefaultItemMesh;
	/** Number of items in a full stack (key) for each stack size (value). */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, EStackSize> mStackSizes;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AActor> mItemDropClass;
	/** Power of a geothermal generator over time, by the purity of the geyser. */
	UPROPERTY(EditAnywhere, Config)
	TMap<EResourcePurity, TSoftObjectPtr<UCurveFloat>> mGeyserPowerOutputCurves;
};
