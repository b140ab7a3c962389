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

/** Whatever players can paint: buildings and vehicles. */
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
	/** Keeps what is set in the data. */
	UFUNCTION(BlueprintNativeEvent)
	void SetCustomizationData(const FFactoryCustomizationData& customizationData);
	virtual void SetCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) {}
	/** Shows it without keeping it. */
	UFUNCTION(BlueprintNativeEvent)
	void ApplyCustomizationData(const FFactoryCustomizationData& customizationData);
	virtual void ApplyCustomizationData_Implementation(const FFactoryCustomizationData& customizationData) {}

	/** The skins that it can wear; null for none. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass();
	virtual TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Implementation() { return nullptr; }
	/** The one that it wears. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin();
	virtual TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Implementation() { return nullptr; }

	/** A player is about to paint it: may they? */
	UFUNCTION(BlueprintNativeEvent)
	void StartIsAimedAtForColor(AQPCharacterPlayer* byCharacter, bool isValid = true);
	virtual void StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid) {}
	UFUNCTION(BlueprintNativeEvent)
	void StopIsAimedAtForColor(AQPCharacterPlayer* byCharacter);
	virtual void StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter) {}

	// For native callers.

	virtual FFactoryCustomizationData& GetCustomizationData_Native() = 0;
	/** Either what the data sets is taken over, or all of it. */
	virtual void SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride) = 0;
	virtual void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) = 0;
	virtual TSubclassOf<UQPFactorySkinActorData> GetFactorySkinClass_Native() = 0;
	virtual TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> GetActiveSkin_Native() = 0;

	/** Whether the paint goes where the player points, and not over all of it. */
	virtual bool IsColorApplicationDeferred() = 0;
	virtual bool CanApplyDeferredColorToBuildable(const FVector& hitLocation, const FVector& hitNormal,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) = 0;
	virtual void ApplyDeferredColorToBuildable(const FVector& hitLocation,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AQPPlayerController* playerController) = 0;
};
