#include "SamplePlayerDisplay.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "GameFramework/DamageType.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerController.h"
#include "SampleWidgets.h"
#include "Settings/QPGameUserSettings.h"
#include "ThingNames.h"

void USamplePlayerDisplay::NativeConstruct()
{
	Super::NativeConstruct();
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->mOnBestUseableActorUpdated.AddUniqueDynamic(this, &USamplePlayerDisplay::ShowLookedAt);
		body->TriggerBestUsableActorDelegate();
	}
}

bool USamplePlayerDisplay::KeepsPockets()
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	return settings &&
		   settings->GetIntOptionValue(TEXT("QP.PlayerRules.KeepInventory")) == int32(EPlayerKeepInventoryMode::Keep_Everything);
}

/** Example: "You have died. Cause: Truck. Press E to continue at the starting point ..." */
static FString TellOfDeath(const AQPCharacterPlayer& body)
{
	const UQPHealthComponent& health = *body.GetHealthComponent();
	const FString cause = GetCauseOfWound(body, health.GetDeadlyDamageType(), health.GetDeadlyDamageCauser());
	const FText wayBack = USamplePlayerDisplay::KeepsPockets()
							  ? INVTEXT("Press {PlayerActions_Respawn} to continue at the starting point. "
										"You keep all items that are not radioactive")
							  : INVTEXT("Press {PlayerActions_Respawn} to continue at the starting point. "
										"Your items stay near this place, in a crate called Belongings");
	return TEXT("You have died") + (cause.IsEmpty() ? FString() : TEXT(". Cause: ") + cause) + TEXT(". ") +
		   UQPInputLibrary::FormatStringWithInputActionNames(body.GetQPPlayerController(), wayBack, false).ToString();
}

void USamplePlayerDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	// Finds the character also while the player sits in a vehicle.
	const AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
	const int32 health = body ? FMath::CeilToInt(100 * body->GetHealthPercentage()) : 0;
	if (health != ShownHealth)
	{
		ShownHealth = health;
		ShowText(*this, TEXT("Health"), FText::AsNumber(health));
		ShowText(*this, TEXT("Dead"), body && health == 0 ? TellOfDeath(*body) : FString());
	}
	WatchBuildGun();
	AQPWeapon* const weapon = body ? Cast<AQPWeapon>(body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)) : nullptr;
	OfferAmmunition(weapon);
}

// Holding the reload key selects the next kind of ammunition. So does pressing it when the current kind is used up.

void USamplePlayerDisplay::OfferAmmunition(AQPWeapon* weapon)
{
	constexpr double HoldTime = 0.4;
	if (weapon != Weapon.Get())
	{
		if (Weapon.IsValid())
		{
			Weapon->mOnAmmoCyclingPressed.RemoveAll(this);
			Weapon->mOnAmmoCyclingReleased.RemoveAll(this);
		}
		Weapon = weapon;
		ReloadKeyHeldSince = 0;
		if (weapon)
		{
			weapon->mOnAmmoCyclingPressed.AddUniqueDynamic(this, &USamplePlayerDisplay::OnReloadKeyPressed);
			weapon->mOnAmmoCyclingReleased.AddUniqueDynamic(this, &USamplePlayerDisplay::OnReloadKeyReleased);
		}
	}
	if (weapon && ReloadKeyHeldSince > 0 && GetWorld()->TimeSince(ReloadKeyHeldSince) > HoldTime)
	{
		ReloadKeyHeldSince = 0;
		weapon->CycleDesiredAmmunitionType();
	}
}

void USamplePlayerDisplay::OnReloadKeyPressed()
{
	ReloadKeyHeldSince = GetWorld()->GetTimeSeconds();
	if (!Weapon->HasAmmunition() && Weapon->GetSpareAmmunition(Weapon->GetDesiredAmmoClass()) == 0)
	{
		Weapon->CycleDesiredAmmunitionType();
	}
}

void USamplePlayerDisplay::OnReloadKeyReleased()
{
	ReloadKeyHeldSince = 0;
}

void USamplePlayerDisplay::NativeDestruct()
{
	OfferAmmunition(nullptr);
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->mOnBestUseableActorUpdated.RemoveAll(this);
	}
	Super::NativeDestruct();
}

/** Returns the action that took the build gun out. The same key puts it away. */
static FName FindActionThatPutsAway(const AQPBuildGun& gun)
{
	return gun.IsInState(EBuildGunState::BGS_DISMANTLE)                    ? TEXT("PlayerActions_BuildGun_Dismantle")
		   : gun.GetMenuStateSection() == EMenuStateSection::MSS_CUSTOMIZE ? TEXT("PlayerActions_BuildGun_Paint")
																		   : TEXT("PlayerActions_BuildGun_Build");
}

void USamplePlayerDisplay::WatchBuildGun()
{
	const AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const FName action = body && body->IsBuildGunEquipped() ? FindActionThatPutsAway(*body->GetBuildGun()) : FName();
	if (Exchange(PutsGunAway, action) != action)
	{
		AActor* const actor = body ? body->GetBestUsableActor() : nullptr;
		ShowLookedAt(IsValid(actor), actor);
	}
}

void USamplePlayerDisplay::ShowLookedAt(bool isValid, AActor* actor)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	FText text =
		isValid && body ? IQPUseableInterface::Execute_GetLookAtDecription(actor, body, body->GetCachedUseState()) : FText();
	if (!text.IsEmpty() && !PutsGunAway.IsNone() && UQPUseState::CanUseInState(body->GetCachedUseState().State))
	{
		const FText key = UQPInputLibrary::GetInputActionNameAsText(GetOwningPlayer(), PutsGunAway, false);
		text = FText::FromString(
			FString::Printf(TEXT("Press %s to put the build gun away, then: %s"), *key.ToString(), *text.ToString()));
	}
	ShowText(*this, TEXT("LookedAt"), text);
}
