#pragma once

#include "Containers/Map.h"
#include "Engine/DeveloperSettings.h"
#include "Math/Vector2D.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOptimizationSettings.generated.h"

class UMaterialInterface;

/** How far away things are still worth drawing. */
UENUM(BlueprintType)
enum class EDistanceCullCategory : uint8
{
	QPDDC_NEVERCULL,
	QPDDC_Gameplay,
	QPDCC_BuildingSmall,
	QPDCC_BuildingMedium,
	QPDCC_BuildingBig,
	QPDCC_BuildingSupports,
	QPDCC_Infrastructure,
	QPDDC_ProductionIndicators,
	QPDDC_Decor,
	QPDDC_MAX
};

USTRUCT(BlueprintType)
struct FCullSettings
{
	GENERATED_BODY()

	/** Where it begins to fade. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mMinDistance = 0;
	/** Where it is gone. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mMaxDistance = 0;
	/** Where instances could be given up. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mInstanceDestroyDistance = 0;
};

/** What is drawn with less effort, or not at all. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOptimizationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOptimizationSettings* Get() { return GetDefault<UQPOptimizationSettings>(); }

	/** Where things of the category begin to fade, and where they are gone. Both are -1 for one that is not configured. */
	FVector2D GetCullDistanceByCategory(EDistanceCullCategory category, float scale) const;
	/** The cheaper one, if there is one and it is loaded. */
	UMaterialInterface* GetScalabilityMaterial(UMaterialInterface* material) const;
	/** All pairs that could be loaded, from the usual material to the cheaper one. */
	TMap<UMaterialInterface*, UMaterialInterface*> LoadScalabilityMaterials() const;

private:
	UPROPERTY(EditAnywhere, Config)
	TMap<EDistanceCullCategory, FCullSettings> mCullDistances;
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftObjectPtr<UMaterialInterface>, TSoftObjectPtr<UMaterialInterface>> mMaterialSwapList;
};
