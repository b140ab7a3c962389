#include "SamplePlayerDisplay.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Engine/World.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Holograms/QPConstructDisqualifier.h"
#include "Holograms/QPHologram.h"
#include "ListEntries.h"
#include "Player/QPInputLibrary.h"
#include "Recipes/QPRecipe.h"
#include "SampleBuildList.h"

static void Show(const UUserWidget& display, const TCHAR* name, const FText& text)
{
	if (UTextBlock* const block = Cast<UTextBlock>(display.GetWidgetFromName(name)))
	{
		block->SetText(text);
	}
}

/** "; too near; no ore here" */
static FString TellReasons(const TArray<TSubclassOf<UQPConstructDisqualifier>>& reasons)
{
	FString text;
	for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
	{
		text += TEXT("; ") + UQPConstructDisqualifier::GetDisqualifyingText(reason).ToString();
	}
	return text;
}

/** What it offers, or is about to do. */
static FString TellOfGun(const AQPBuildGun& gun)
{
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	const UQPBuildGunState* const state = gun.GetCurrentState();
	if (const USampleBuildList* const list = Cast<USampleBuildList>(state))
	{
		if (const UQPBlueprintDescriptor* const blueprint = list->GetBlueprint())
		{
			const bool isOutdated = AQPBlueprintSubsystem::Get(blueprint->GetWorld())->IsBlueprintOutdated(blueprint);
			return FString::Printf(TEXT("%s, for %s%s"), *blueprint->GetBlueprintNameAsString(), *TellItems(blueprint->GetCost()),
				isOutdated ? TEXT(" (was drawn anew, and is on its way)") : TEXT(""));
		}
		return list->GetRecipe() ? UQPRecipe::GetRecipeName(list->GetRecipe()).ToString() : FString();
	}
	if (const UQPBuildGunStateDismantle* const dismantling = Cast<UQPBuildGunStateDismantle>(state))
	{
		dismantling->GetDismantleDisqualifiers(reasons);
		const AActor* const thing = dismantling->GetSelectedActor();
		return thing ? TEXT("Takes down: ") + dismantling->GetSelectedActorDisplayName().ToString() + TellReasons(reasons)
					 : FString(TEXT("Takes down nothing there"));
	}
	const UQPBuildGunStateBuild* const building = Cast<UQPBuildGunStateBuild>(state);
	const AQPHologram* const preview = building ? building->GetHologram() : nullptr;
	if (!preview)
	{
		return FString();
	}
	preview->GetConstructDisqualifiers(reasons);
	constexpr double Meter = 100.;
	const AQPCharacterPlayer* const body = gun.GetInstigator<AQPCharacterPlayer>();
	const FString distance = body ? FString::Printf(TEXT(", %.0f m away"),
										FVector::Dist(body->GetActorLocation(), preview->GetActorLocation()) / Meter)
								  : FString();
	return FString::Printf(TEXT("Builds %s for %s%s"), *UQPRecipe::GetRecipeName(preview->GetRecipe()).ToString(),
		body ? *TellPrice(building->GetHologramCost(), *body) : TEXT(""),
		preview->IsHidden() ? TEXT("; aims at nothing: look at free ground") : *(distance + TellReasons(reasons)));
}

/** "Round 3 of 5, 20 more; then Dart" */
static FString TellOfWeapon(const AQPWeapon& weapon)
{
	const TSubclassOf<UQPAmmoType> ammo = weapon.GetCurrentAmmunitionClass();
	const TSubclassOf<UQPAmmoType> next = weapon.GetDesiredAmmoClass();
	const auto getName = [](const TSubclassOf<UQPAmmoType>& type)
	{ return UQPItemDescriptor::GetItemName(type.Get()).ToString(); };
	return ammo ? FString::Printf(TEXT("%s %d of %d, %d more%s%s"), *getName(ammo), weapon.GetCurrentAmmo(), weapon.GetMagSize(),
					  weapon.GetSpareAmmunition(ammo), weapon.GetIsReloading() ? TEXT("; reloading") : TEXT(""),
					  next && next != ammo ? *(TEXT("; then ") + getName(next)) : TEXT(""))
				: FString();
}

void USamplePlayerDisplay::NativeConstruct()
{
	Super::NativeConstruct();
	if (AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>())
	{
		body->mOnBestUseableActorUpdated.AddUniqueDynamic(this, &USamplePlayerDisplay::ShowLookedAt);
		body->TriggerBestUsableActorDelegate();
	}
}

void USamplePlayerDisplay::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	const AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const int32 health = body ? FMath::CeilToInt(100 * body->GetHealthPercentage()) : 0;
	if (health != ShownHealth)
	{
		ShownHealth = health;
		Show(*this, TEXT("Health"), FText::AsNumber(health));
		const FText wayBack = INVTEXT("You have died. {PlayerActions_Respawn} brings you back to where players begin; "
									  "what you carried lies in a crate near the place");
		Show(*this, TEXT("Dead"),
			body && health == 0 ? UQPInputLibrary::FormatStringWithInputActionNames(GetOwningPlayer(), wayBack, false) : FText());
	}
	const AQPBuildGun* const gun = body && body->IsBuildGunEquipped() ? body->GetBuildGun() : nullptr;
	const FString building = gun ? TellOfGun(*gun) : FString();
	if (building != ShownBuilding)
	{
		ShownBuilding = building;
		Show(*this, TEXT("Gun"), FText::FromString(building));
	}
	AQPWeapon* const weapon = body ? Cast<AQPWeapon>(body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)) : nullptr;
	OfferAmmunition(weapon);
	const FString ammunition = weapon ? TellOfWeapon(*weapon) : FString();
	if (ammunition != ShownAmmunition)
	{
		ShownAmmunition = ammunition;
		Show(*this, TEXT("Ammunition"), FText::FromString(ammunition));
	}
}

// Whoever holds the reload key for a while gets the next kind.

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

void USamplePlayerDisplay::ShowLookedAt(bool isValid, AActor* actor)
{
	AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	Show(*this, TEXT("LookedAt"),
		isValid && body ? IQPUseableInterface::Execute_GetLookAtDecription(actor, body, body->GetCachedUseState()) : FText());
}
