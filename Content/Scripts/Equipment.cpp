// What tools do by themselves.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Equipment/QPBeacon.h"
#include "Equipment/QPConsumableEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Items/QPConsumableDescriptor.h"

namespace
{
	const FScriptBodyRegistration Eat(
		TEXT("Food.Eat"), MakeScriptBody([](AQPConsumableEquipment* food, const UQPConsumableDescriptor*) { food->Consume(); }));
	const FScriptBodyRegistration FlagText(
		TEXT("Flag.GetText"), MakeScriptBody([](AQPBeacon*) { return FText::FromString(TEXT("Flag")); }));
	const FScriptBodyRegistration HealALittle(TEXT("Food.HealALittle"),
		MakeScriptBody(
			[](const UQPConsumableDescriptor*, AQPCharacterPlayer* player) { player->GetHealthComponent()->Heal(10); }));
}
