// Behavior of tools and equipment.

#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Curves/CurveFloat.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/QPDecorationActor.h"
#include "Equipment/QPBeacon.h"
#include "Equipment/QPConsumableEquipment.h"
#include "Equipment/QPEquipmentDecoration.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPObjectScanner.h"
#include "Equipment/Weapons/QPChargedWeapon.h"
#include "Equipment/Weapons/QPEquipmentStunSpear.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/PuttingDown.h"
#include "Items/QPConsumableDescriptor.h"
#include "Items/QPDecorationDescriptor.h"
#include "TimerManager.h"

namespace
{
	/** Places the decoration from the player's hands where the player looks, if that is near enough and free. */
	void PlaceFigure(AQPEquipmentDecoration* inHand)
	{
		AQPCharacterPlayer* const player = inHand->GetInstigatorCharacter();
		UQPInventoryComponentEquipment* const hands = player->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
		const int32 slot = hands->GetActiveIndex();
		const TSubclassOf<UQPDecorationDescriptor> item = hands->GetStackFromIndex(slot).Item.GetItemClass().Get();
		FVector eyes;
		FRotator view;
		player->GetActorEyesViewPoint(eyes, view);
		FHitResult hit;
		if (item && TraceForPutDown(*inHand->GetWorld(), hit, eyes, eyes + view.Vector() * inHand->GetPlaceDistanceMax(),
						ECC_Visibility, FCollisionQueryParams(TEXT("Figure"))))
		{
			const FTransform place(FRotator(0, view.Yaw + 180, 0), hit.ImpactPoint);
			AQPDecorationActor* const figure = inHand->GetWorld()->SpawnActorDeferred<AQPDecorationActor>(
				UQPDecorationDescriptor::GetDecorationActorClass(item.Get()).Get(), place);
			figure->SetDecorationDescriptor(item);
			figure->FinishSpawning(place);
			hands->RemoveFromIndex(slot, 1);
		}
	}

	void TakeFigure(AQPDecorationActor* figure, AQPCharacterPlayer* player)
	{
		if (figure->HasAuthority() &&
			player->GetInventory()->AddStack(FInventoryStack(1, figure->GetDecorationDescriptor())) == 1)
		{
			figure->Destroy();
		}
	}

	/** Hangs a trinket with this mesh on the weapon. */
	void HangTrinket(AQPWeapon* weapon, bool, USkeletalMesh*, FName, UStaticMesh* mesh, FName)
	{
		weapon->ForEachComponent<UStaticMeshComponent>(false,
			[mesh](UStaticMeshComponent* part)
			{
				if (part->GetFName() == TEXT("Trinket"))
				{
					part->SetStaticMesh(mesh);
				}
			});
	}

	const FScriptBodyRegistration Hang(TEXT("Weapon.HangTrinket"), MakeScriptBody(HangTrinket));
	const FScriptBodyRegistration Place(TEXT("Figure.Place"), MakeScriptBody(PlaceFigure));
	const FScriptBodyRegistration Take(TEXT("Figure.Take"), MakeScriptBody(TakeFigure));
	const FScriptBodyRegistration Beep(TEXT("ThingScanner.Beep"),
		MakeScriptBody(
			[](AQPObjectScanner* scanner)
			{
				UAkGameplayStatics::PostAkEvent(
					LoadObject<UAkAudioEvent>(nullptr, TEXT("/Game/Equipment/Sound_Beep.Sound_Beep")), scanner);
			}));
	const FScriptBodyRegistration Eat(
		TEXT("Food.Eat"), MakeScriptBody([](AQPConsumableEquipment* food, const UQPConsumableDescriptor*) { food->Consume(); }));
	const FScriptBodyRegistration Throw(
		TEXT("BombThrower.Throw"), MakeScriptBody(
									   [](AQPChargedWeapon* thrower)
									   {
										   if (thrower->IsLocalInstigator())
										   {
											   thrower->ExecutePrimaryFire(thrower->GetInstigator()->GetPawnViewLocation());
										   }
									   }));
	const FScriptBodyRegistration SetOff(TEXT("BombThrower.SetOff"), MakeScriptBody(
																		 [](AQPChargedWeapon* thrower)
																		 {
																			 if (thrower->IsLocalInstigator())
																			 {
																				 thrower->ExecuteSecondaryFire();
																			 }
																		 }));
	// The rod hits in the middle of the swing.
	const FScriptBodyRegistration Swing(TEXT("StunRod.Swing"), MakeScriptBody(
																   [](AQPEquipmentStunSpear* rod, bool isSecond)
																   {
																	   constexpr float SecondsToBlow = 0.15f;
																	   FTimerHandle blow;
																	   rod->GetWorldTimerManager().SetTimer(blow, rod,
																		   &AQPEquipmentStunSpear::Local_Attack, SecondsToBlow);
																   }));
	/** Sets the curve for fall damage. Null restores the default. */
	void SetLandings(const AQPEquipment* boots, const TCHAR* curve)
	{
		boots->GetInstigatorCharacter()->SetFallDamageOverride(curve ? LoadObject<UCurveFloat>(nullptr, curve) : nullptr);
	}
	const FScriptBodyRegistration Soften(TEXT("SpringBoots.SoftenLandings"),
		MakeScriptBody(
			[](AQPEquipment* boots) { SetLandings(boots, TEXT("/Game/Equipment/Curve_SpringyLanding.Curve_SpringyLanding")); }));
	const FScriptBodyRegistration Harden(
		TEXT("SpringBoots.HardenLandings"), MakeScriptBody([](AQPEquipment* boots) { SetLandings(boots, nullptr); }));
	const FScriptBodyRegistration FlagText(
		TEXT("Flag.GetText"), MakeScriptBody([](AQPBeacon*) { return FText::FromString(TEXT("Flag")); }));
	const FScriptBodyRegistration HealALittle(TEXT("Food.HealALittle"),
		MakeScriptBody(
			[](const UQPConsumableDescriptor*, AQPCharacterPlayer* player) { player->GetHealthComponent()->Heal(10); }));
}
