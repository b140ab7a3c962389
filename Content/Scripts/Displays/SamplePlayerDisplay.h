#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"
#include "SamplePlayerDisplay.generated.h"

class AActor;
class AQPWeapon;

/** Tells players how they are and what they look at. Content gives it a text for each. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePlayerDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	/** Whether whoever plays here has chosen to lose nothing with a death. */
	static bool KeepsPockets();

	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;

private:
	UFUNCTION()
	void ShowLookedAt(bool isValid, AActor* actor);
	void WatchBuildGun();
	void OfferAmmunition(AQPWeapon* weapon);
	UFUNCTION()
	void OnReloadKeyPressed();
	UFUNCTION()
	void OnReloadKeyReleased();

	int32 ShownHealth = -1;
	/** What has to be pressed before anything can be used: nothing can while the build gun is out. */
	FName PutsGunAway;
	/** The one in the player's hands. */
	TWeakObjectPtr<AQPWeapon> Weapon;
	/** 0 while it is not. */
	double ReloadKeyHeldSince = 0;
};
