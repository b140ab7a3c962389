#pragma once

#include "GameFramework/HUD.h"
#include "QPHUD.generated.h"

class AQPCharacterBase;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnPlayerHitFeedback, AQPCharacterBase*, hitCharacter, AActor*, damageCauser);

/** What the person at this machine sees of the game in front of the world. Content draws it. */
UCLASS()
class VARNHOLT_API AQPHUD : public AHUD
{
	GENERATED_BODY()
public:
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
};
