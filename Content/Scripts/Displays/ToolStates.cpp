// State texts of tools, weapons and equipment.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPChainsaw.h"
#include "Equipment/QPDowsingStick.h"
#include "Equipment/QPEquipmentBoomBox.h"
#include "Equipment/QPEquipmentZipline.h"
#include "Equipment/QPGasMask.h"
#include "Equipment/QPHookshot.h"
#include "Equipment/QPHoverPack.h"
#include "Equipment/QPJetPack.h"
#include "Equipment/QPObjectScanner.h"
#include "Equipment/QPPortableMinerDispenser.h"
#include "Equipment/QPTapeData.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Resources/QPResourceNode.h"
#include "ThingNames.h"

namespace
{
	int32 CountInPockets(const AQPEquipment& tool, TSubclassOf<UQPItemDescriptor> item)
	{
		const AQPCharacterPlayer* const body = tool.GetInstigatorCharacter();
		return body && item ? body->GetInventory()->GetNumItems(item) : 0;
	}

	int32 GetPercent(float share)
	{
		return FMath::RoundToInt(100 * share);
	}

	/** Describes the ammunition of a weapon. Example: "Dart 3 of 5, 20 in reserve; reloading" */
	FString TellOfWeapon(const AQPWeapon* weapon)
	{
		const TSubclassOf<UQPAmmoType> ammo = weapon->GetCurrentAmmunitionClass();
		const TSubclassOf<UQPAmmoType> next = weapon->GetDesiredAmmoClass();
		return ammo ? FString::Printf(TEXT("%s %d of %d, %d in reserve%s%s"), *GetItemName(ammo.Get()), weapon->GetCurrentAmmo(),
						  weapon->GetMagSize(), weapon->GetSpareAmmunition(ammo),
						  weapon->GetIsReloading() ? TEXT("; reloading") : TEXT(""),
						  next && next != ammo ? *(TEXT("; next: ") + GetItemName(next.Get())) : TEXT(""))
					: FString();
	}

	/** Example: "tank 80 % full; 12 Coal in reserve". The tank is full when it contains one filling. */
	FString TellOfRocketPack(const AQPJetPack* pack)
	{
		const UQPJetPackFuelParameters* const fuel = pack->GetCurrentFuelParameters();
		const int32 left = fuel ? CountInPockets(*pack, fuel->mFuelTypeDesc) : 0;
		const float share = fuel ? FMath::Min(pack->GetCurrentFuel() / fuel->mFuelWorth, 1.f) : pack->GetCurrentFuel();
		return FString::Printf(TEXT("tank %d %% full; %s"), GetPercent(share),
			left > 0 ? *FString::Printf(TEXT("%d %s in reserve"), left, *GetItemName(fuel->mFuelTypeDesc))
					 : TEXT("you carry no more fuel for it"));
	}

	/** Returns the remaining items, for example "12 Iron Screw". Each throw uses one. While the hook is out, returns how to release it. */
	FString TellOfGrapple(const AQPHookshot* grapple)
	{
		const AQPCharacterPlayer* const body = grapple->GetInstigatorCharacter();
		if (body && !body->GetQPMovementComponent()->GetHookLocation().IsZero())
		{
			return TEXT("pulls you to its hook. ") + GetKeyName(body, TEXT("PlayerActions_SecondaryFire")) + TEXT(" lets go");
		}
		const TSubclassOf<UQPItemDescriptor> price = grapple->GetCostToUse()[0].ItemClass;
		return grapple->CanAffordUse() ? FString::Printf(TEXT("%d %s"), CountInPockets(*grapple, price), *GetItemName(price))
									   : TEXT("needs ") + GetItemName(price);
	}

	/** Returns the song's name, or why no music plays. */
	FString TellOfMusicBox(const AQPEquipmentBoomBox* equipment)
	{
		const AQPBoomBoxPlayer* const box = equipment->GetBoomBoxPlayer();
		const TArray<FSongData> songs =
			box && box->GetCurrentTape() ? UQPTapeData::GetPlaylist(box->GetCurrentTape()) : TArray<FSongData>();
		const int32 song = box ? box->GetCurrentSongIndex() : INDEX_NONE;
		return !songs.IsValidIndex(song)  ? FString(TEXT("no tape inside"))
			   : box->IsPlaybackEnabled() ? songs[song].SongName.ToString()
										  : songs[song].SongName.ToString() + TEXT(", stopped");
	}

	FString TellOfFloatPack(const AQPHoverPack* pack)
	{
		const float reserve = pack->GetNormalizedPowerLevel();
		return !pack->HasConnection() ? FString::Printf(TEXT("no power nearby; battery %d %%%s"), GetPercent(reserve),
											reserve > 0.f ? TEXT(": hold the jump key to fall slowly") : TEXT(""))
			   : pack->ShouldDisplayRangeWarning() ? FString(TEXT("you are leaving the area that has power"))
												   : FString(TEXT("has power"));
	}

	FString TellOfMask(const AQPGasMask* mask)
	{
		const TArray<FItemAmount>& cost = mask->GetCostToUse();
		const int32 spare = cost.IsEmpty() ? 0 : CountInPockets(*mask, cost[0].ItemClass);
		return FString::Printf(TEXT("%s, %d filter%s in reserve%s"),
			mask->GetFilterCountdown() > 0.f
				? *FString::Printf(TEXT("filter protects from %d more damage"), FMath::CeilToInt(mask->GetFilterCountdown()))
				: TEXT("no filter in use"),
			spare, spare == 1 ? TEXT("") : TEXT("s"), mask->IsInGasCloud() ? TEXT("; you are in gas") : TEXT(""));
	}

	FString TellOfChainsaw(const AQPChainsaw* saw)
	{
		const FString fuel = saw->HasAnyFuel() ? FString::Printf(TEXT("%d %s"), CountInPockets(*saw, saw->GetFuelClass()),
													 *GetItemName(saw->GetFuelClass()))
											   : TEXT("needs ") + GetItemName(saw->GetFuelClass());
		return fuel + (saw->IsAOEOn() ? TEXT("; cuts all trees around") : TEXT("; cuts one tree at a time")) +
			   (saw->IsSawing() ? FString::Printf(TEXT("; %d %% cut"), GetPercent(saw->SawProgress())) : FString());
	}

	FString TellOfScanner(const AQPObjectScanner* scanner)
	{
		return scanner->HasValidCurrentDetails()
				   ? FString::Printf(TEXT("searches for %s%s"), *GetItemName(scanner->GetCurrentScannableDescriptor()),
						 scanner->IsClosestObjectInScanRange()
							 ? *(TEXT(": ") + TellWay(*scanner->GetInstigatorCharacter(), scanner->GetClosestObjectLocation()))
							 : TEXT(": none nearby"))
				   : FString(TEXT("searches for nothing: choose something first"));
	}

	FString TellOfRod(const AQPDowsingStick* rod)
	{
		return rod->GetWaterLocation().IsZero()
				   ? FString(TEXT("no water nearby"))
				   : TEXT("water ") + TellWay(*rod->GetInstigatorCharacter(), rod->GetWaterLocation());
	}

	FString TellOfDrillCase(const AQPPortableMinerDispenser* drillCase)
	{
		const AQPResourceNode* const node = Cast<AQPResourceNode>(drillCase->GetInstigatorCharacter()->GetBestUsableActor());
		return !node                                  ? TEXT("look at a resource node to place the drill there")
			   : drillCase->IsResourceNodeValid(node) ? TEXT("the drill can be placed here")
													  : TEXT("the drill cannot be placed here");
	}

	FString TellOfGlider(const AQPEquipmentZipline* glider)
	{
		const AQPCharacterPlayer* const body = glider->GetInstigatorCharacter();
		if (body->GetQPMovementComponent()->IsOnZipline())
		{
			return TEXT("gliding: release the button to let go");
		}
		FVector eyes;
		FRotator view;
		body->GetActorEyesViewPoint(eyes, view);
		const FWireInstance* strand = nullptr;
		return glider->FindWire(eyes, view.Vector(), strand) ? TEXT("you can glide along the wire ahead")
															 : TEXT("look up at a power line near you");
	}

	const FScriptBodyRegistration Weapon(TEXT("Weapon.TellState"), MakeScriptBody(&TellOfWeapon));
	const FScriptBodyRegistration RocketPack(TEXT("RocketPack.TellState"), MakeScriptBody(&TellOfRocketPack));
	const FScriptBodyRegistration Grapple(TEXT("Grapple.TellState"), MakeScriptBody(&TellOfGrapple));
	const FScriptBodyRegistration MusicBox(TEXT("MusicBox.TellState"), MakeScriptBody(&TellOfMusicBox));
	const FScriptBodyRegistration FloatPack(TEXT("FloatPack.TellState"), MakeScriptBody(&TellOfFloatPack));
	const FScriptBodyRegistration Mask(TEXT("GasMask.TellState"), MakeScriptBody(&TellOfMask));
	const FScriptBodyRegistration Chainsaw(TEXT("Chainsaw.TellState"), MakeScriptBody(&TellOfChainsaw));
	const FScriptBodyRegistration Scanner(TEXT("ThingScanner.TellState"), MakeScriptBody(&TellOfScanner));
	const FScriptBodyRegistration DrillCase(TEXT("DrillCase.TellState"), MakeScriptBody(&TellOfDrillCase));
	const FScriptBodyRegistration Glider(TEXT("WireGlider.TellState"), MakeScriptBody(&TellOfGlider));
	const FScriptBodyRegistration Rod(TEXT("DiviningRod.TellState"), MakeScriptBody(&TellOfRod));
}
