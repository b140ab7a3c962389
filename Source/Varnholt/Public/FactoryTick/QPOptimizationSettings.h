#pragma once

#include "Containers/Map.h"
#include "Engine/DeveloperSettings.h"
#include "Math/Vector2D.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPOptimizationSettings.generated.h"

class UMaterialInterface;

/** Categories with different draw distances. */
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

	/** Distance at which objects start to fade. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mMinDistance = 0;
	/** Distance at which objects disappear. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mMaxDistance = 0;
	/** Not used. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	int32 mInstanceDestroyDistance = 0;
};

/** Settings that reduce the cost of rendering: draw distances, and cheaper versions of materials. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPOptimizationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPOptimizationSettings* Get() { return GetDefault<UQPOptimizationSettings>(); }

	/** Returns the distances at which objects of a category start to fade, and disappear. Both are -1 without configuration. */
	FVector2D GetCullDistanceByCategory(EDistanceCullCategory category, float scale) const;
	/** Returns the cheaper version of a material if there is one and it is loaded, otherwise the material itself. */
	UMaterialInterface* GetScalabilityMaterial(UMaterialInterface* material) const;
	/** Loads the materials that have a cheaper version, and maps each to this version. Omits pairs that cannot be loaded. */
	TMap<UMaterialInterface*, UMaterialInterface*> LoadScalabilityMaterials() const;

private:
	UPROPERTY(EditAnywhere, Config)
	TMap<EDistanceCullCategory, FCullSettings> mCullDistances;
	UPROPERTY(EditAnywhere, Config)
	TMap<TSoftObjectPtr<UMaterialInterface>, TSoftObjectPtr<UMaterialInterface>> mMaterialSwapList;
};
