// How players open things. There are no windows yet that could show them.

#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Storage/QPCrate.h"
#include "Recipes/QPWorkBench.h"
#include "SampleRequests.h"

namespace
{
	/** On the player's own machine. */
	void Open(AActor* thing, const AQPCharacterPlayer* player)
	{
		USampleRequests* const requests = player->IsLocallyControlled() ? USampleRequests::Get(player) : nullptr;
		if (requests)
		{
			requests->Server_Open(thing);
		}
	}

	const FScriptBodyRegistration OpenBuilding(TEXT("Windows.OpenBuilding"),
		MakeScriptBody([](AActor* self, AQPCharacterPlayer* player, const FUseState&) { Open(self, player); }));
	const FScriptBodyRegistration OpenCrate(
		TEXT("Windows.OpenCrate"), MakeScriptBody([](AQPCrate* self, AQPCharacterPlayer* player) { Open(self, player); }));

	const FScriptBodyRegistration UseBench(TEXT("Bench.UpdateUseState"),
		MakeScriptBody([](AActor*, AQPCharacterPlayer*, const FVector&, UPrimitiveComponent*, FUseState& state)
			{ state.SetUseState(UQPUseState_WorkBench::StaticClass()); }));
	const FScriptBodyRegistration PayCraft(
		TEXT("Bench.PayCraft"), MakeScriptBody(
									[](UQPWorkBench* self)
									{
										if (USampleRequests* const requests = USampleRequests::Get(self->GetWorkBenchUser()))
										{
											requests->Server_PayCraft(self, self->GetCurrentRecipe());
										}
									}));
}
