#pragma once

#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "QPFactorySkinActorData.generated.h"

class UMaterialInterface;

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

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup> mSkinToComponentGroupData;
};
