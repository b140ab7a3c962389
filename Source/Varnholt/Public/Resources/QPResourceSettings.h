#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "Resources/QPResourceTypes.h"
#include "Math/Interval.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPResourceSettings.generated.h"

class AActor;
class UCurveFloat;
class UQPResourceDescriptor;
class UStaticMesh;
enum class EStackSize : uint8;

/** A resource that deposits may hold, and how often they do. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResourceDepositPackage
{
	GENERATED_BODY()

	/** Its weight against the other rows. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float DropChance = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftClassPtr<UQPResourceDescriptor> ResourceClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MinAmount = 0;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MaxAmount = 0;
	/** Items given at once. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 MiningAmount = 0;
};

/** What resources are made from: the tables behind nodes, deposits and stack sizes. All values come from configuration. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPResourceSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPResourceSettings* Get() { return GetDefault<UQPResourceSettings>(); }

	/** Draws a row of the deposit table by weight. Where radiation is barred, rows behind a radioactive one are out of reach. */
	UFUNCTION(BlueprintCallable)
	static const FResourceDepositPackage& GetRandomResourceDepositData(int32& out_index, bool canBeRadioactive);
	/** The first row of a resource. Without one the index is -1, and the answer is of no use. */
	UFUNCTION(BlueprintCallable)
	static const FResourceDepositPackage& GetResourceDepositDataFromClass(
		TSubclassOf<UQPResourceDescriptor> resourceClass, int32& out_index, const UObject* worldContext);

	/** The amount behind a class of stack sizes, or -1. */
	UFUNCTION(BlueprintCallable)
	int32 GetStackSizeFromEnum(EStackSize stackSize) const;

	UPROPERTY(EditAnywhere, Config)
	TArray<FResourceDepositPackage> mResourceDepositTable;
	/** How many items nodes hold that are not infinite. */
	UPROPERTY(EditAnywhere, Config)
	FInt32Interval mResourceAmount[int32(EResourceAmount::RA_Infinite)];
	/** How fast nodes give, against a normal one. */
	UPROPERTY(EditAnywhere, Config)
	float mPurityMultiplier[int32(EResourcePurity::RP_MAX)] = {};
	/** What water volumes give. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPResourceDescriptor> mWaterResourceDescriptor;
	/** For items without a mesh of their own. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UStaticMesh> mDefaultItemMesh;
	/** Amount to class. Where two amounts have one class, the first counts. */
	UPROPERTY(EditAnywhere, Config)
	TMap<int32, EStackSize> mStackSizes;
	/** What items become when they are dropped. */
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<AActor> mItemDropClass;
	/** What a geothermal generator gives over time, by the geyser's purity. */
	UPROPERTY(EditAnywhere, Config)
	TMap<EResourcePurity, TSoftObjectPtr<UCurveFloat>> mGeyserPowerOutputCurves;
};
