// What tools do by themselves.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Equipment/QPBeacon.h"
#include "Equipment/QPConsumableEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPChargedWeapon.h"
#include "Equipment/Weapons/QPEquipmentStunSpear.h"
#include "Items/QPConsumableDescriptor.h"
#include "TimerManager.h"

namespace
{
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
	// Halfway through the swing, it meets what is there.
	const FScriptBodyRegistration Swing(TEXT("StunRod.Swing"), MakeScriptBody(
																   [](AQPEquipmentStunSpear* rod, bool isSecond)
																   {
																	   constexpr float SecondsToBlow = 0.15f;
																	   FTimerHandle blow;
																	   rod->GetWorldTimerManager().SetTimer(blow, rod,
																		   &AQPEquipmentStunSpear::Local_Attack, SecondsToBlow);
																   }));
	const FScriptBodyRegistration FlagText(
		TEXT("Flag.GetText"), MakeScriptBody([](AQPBeacon*) { return FText::FromString(TEXT("Flag")); }));
	const FScriptBodyRegistration HealALittle(TEXT("Food.HealALittle"),
		MakeScriptBody(
			[](const UQPConsumableDescriptor*, AQPCharacterPlayer* player) { player->GetHealthComponent()->Heal(10); }));
}
