#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/NameTypes.h"
#include "UObject/WeakObjectPtr.h"
#include "SamplePlayerDisplay.generated.h"

class AActor;
class AQPWeapon;

/** Shows the player's health and the object that can be used. The derived Blueprint class contains a text widget for each. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePlayerDisplay : public UUserWidget
{
	GENERATED_BODY()
public:
	/** Returns true if the local player has chosen to keep the inventory after dying. */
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
	/**
	 * Action that puts the build gun away. Shown because the player cannot use objects while the build gun is equipped. None while it is
	 * not equipped.
	 */
	FName PutsGunAway;
	/** The weapon in the player's hands. */
	TWeakObjectPtr<AQPWeapon> Weapon;
	/** World time in seconds. 0 while the key is up. */
	double ReloadKeyHeldSince = 0;
};
