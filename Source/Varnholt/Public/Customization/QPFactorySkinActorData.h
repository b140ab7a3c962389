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

	/** Which of the mesh's materials. */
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

/** What all meshes of a building or vehicle are drawn with. */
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
	/** Left as it is without a class. */
	UFUNCTION(BlueprintCallable)
	static void GetSkinComponentDataForSkinActorData(TSubclassOf<UQPFactorySkinActorData> inClass,
		TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup>& out_skinToComponentGroupData);
	/**
	 * Gives the actor's meshes the materials of that skin, or those of its class without one. False when it has no such skin.
	 *
	 * An actor that is shown in the place of another one names the class of that, and its meshes bear the names that they have there.
	 */
	static bool ApplySkin(AActor* actor, TSubclassOf<UQPFactorySkinActorData> skins,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc, TSubclassOf<AActor> shownClass = nullptr);
	/** The name that a mesh has in actors of the class that it is found in. */
	static FName GetNameInActors(const UMeshComponent* meshOfClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> mSkinToComponentGroupData;
};
