#pragma once

#include "GameFramework/HUD.h"
#include "QPHUD.generated.h"

class AQPCharacterBase;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnPlayerHitFeedback, AQPCharacterBase*, hitCharacter, AActor*, damageCauser);

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSelvoModeChanged, bool, hideHUD);

/** What the person at this machine sees of the game in front of the world. Content draws it. */
UCLASS()
class VARNHOLT_API AQPHUD : public AHUD
{
	GENERATED_BODY()
public:
	/** Nothing stands between the player and the picture: photo mode and cheats ask for it. Content hides the HUD. */
	UFUNCTION(BlueprintCallable)
	void SetSelvoMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetSelvoMode() const { return mSelvoMode; }
	UPROPERTY(BlueprintAssignable)
	FOnSelvoModeChanged mOnSelvoModeChanged;

	// The player hit somebody, and where.

	UFUNCTION(BlueprintImplementableEvent)
	void NotifyHitFeedbackNormal(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyHitFeedbackWeakSpot(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyNotifyHitFeedbackArmor(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackNormal;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackWeakSpot;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackArmor;

private:
	bool mSelvoMode = false;
};
