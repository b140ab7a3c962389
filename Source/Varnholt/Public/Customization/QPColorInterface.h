#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "UObject/Interface.h"
#include "QPColorInterface.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UQPFactorySkinActorData;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPColorInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by actors that players can paint, such as buildings and vehicles. */
class VARNHOLT_API IQPColorInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool GetCanBeColored();
	virtual bool GetCanBeColored_Implementation() { return false; }
	UFUNCTION(BlueprintNativeEvent)
	bool GetCanBePatterned();
	virtual bool GetCanBePatterned_Implementation() { return false; }

	UFUNCTION(BlueprintNativeEvent)
	FFactoryCustomizationData GetCustomizationData();
	virtual FFactoryCustomizationData GetCustomizationData_Implementation() { return FFactoryCustomizationData(); }
	/** Stores the customizations that are set in the data. Customizations that are not set there stay unchanged. */
	UFUNCTION(BlueprintNativeEvent)
	void SetCustomizationData(const FFactoryCustomizationData& customizationData);
	virtual void SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) {}
	/** Shows the customizations without storing them. */
	UFUNCTION(BlueprintNativeEvent)
	void ApplyCustomizationData(const FFactoryCustomizationData& customizationData);
	virtual void ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) {}

	/** Class with the skins that can be applied to the actor. Null if there are none. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass();
	virtual TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Implementation() { return nullptr; }
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin();
	virtual TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Implementation() { return nullptr; }

	/** Called when a player aims at the actor to paint it. isValid is false if that is not allowed. */
	UFUNCTION(BlueprintNativeEvent)
	void StartIsAimedAtForColor(AQPCharacterPlayer* byCharacter, bool isValid = true);
	virtual void StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid) {}
	UFUNCTION(BlueprintNativeEvent)
	void StopIsAimedAtForColor(AQPCharacterPlayer* byCharacter);
	virtual void StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter) {}

	virtual FFactoryCustomizationData& GetCustomizationData_Native() = 0;
	/** Stores the customizations. If fullOverride is false, customizations that are not set in the data stay unchanged. */
	virtual void SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride) = 0;
	virtual void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) = 0;
	virtual TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Native() = 0;
	virtual TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Native() = 0;

	/** True if only the part at which the player aims is painted, not the whole actor. */
	virtual bool IsColorApplicationDeferred() = 0;
	virtual bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) = 0;
	virtual void ApplyDeferredColorToBuildable(const FVector& hitLocation,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) = 0;
};
