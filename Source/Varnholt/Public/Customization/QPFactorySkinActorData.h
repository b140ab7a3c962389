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

	/** Index of the material in the mesh. */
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
	 * Gives the actor's meshes the materials of this skin, or those of its class if skinDesc is null. Returns false if there is no such
	 * skin.
	 *
	 * If the actor is shown in place of an actor of another class, shownClass is that class. The meshes must have the same names as in
	 * that class.
	 */
	static bool ApplySkin(AActor* actor, TSubclassOf<UQPFactorySkinActorData> skins,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc, TSubclassOf<AActor> shownClass = nullptr);
	/** Returns the name that this mesh of a class has in the actors of the class. */
	static FName GetNameInActors(const UMeshComponent* meshOfClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> mSkinToComponentGroupData;
};
