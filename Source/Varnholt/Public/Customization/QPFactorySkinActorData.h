#pragma once

#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "QPFactorySkinActorData.generated.h"

class AActor;
class UMaterialInterface;
class UMeshComponent;

USTRUCT(BlueprintType)
struct FIndexToMaterialData
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	int32 Index = 0;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> Material;
};

USTRUCT(BlueprintType)
struct FFactorySkinComponentData
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	FName ComponentName;
	UPROPERTY(EditDefaultsOnly)
	TArray<FIndexToMaterialData> IndexToMaterialData;
};

/** Materials for all meshes of a building or vehicle. */
USTRUCT(BlueprintType)
struct FFactorySkinComponentGroup
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TArray<FFactorySkinComponentData> mComponentData;
};

/** The skins of one kind of building or vehicle. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPFactorySkinActorData : public UObject
{
	GENERATED_BODY()
public:
	/** Leaves the output parameter unchanged if the class is null. */
	UFUNCTION(BlueprintCallable)
	static void GetSkinComponentDataForSkinActorData(TSubclassOf<UQPFactorySkinActorData> inClass,
		TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup>& out_skinToComponentGroupData);
	/**
	 * Replaces the materials of the actor's meshes with those of the skin. Null restores the original materials. Returns false if there is
	 * no such skin.
	 *
	 * Some actors show the meshes of another class, `shownClass`. For example, AQPWheeledVehicleInfo shows those of a vehicle. The mesh
	 * components of both classes must have the same names.
	 */
	static bool ApplySkin(AActor* actor, TSubclassOf<UQPFactorySkinActorData> skins,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc, TSubclassOf<AActor> shownClass = nullptr);
	/** Returns the name of a component template without its suffix. The component has this name in actors. */
	static FName GetNameInActors(const UMeshComponent* meshOfClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> mSkinToComponentGroupData;
};
