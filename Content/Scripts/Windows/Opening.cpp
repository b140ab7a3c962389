// How players open things.

#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "Storage/QPCrate.h"

namespace
{
	/** On the player's own machine. */
	void Open(AActor* thing, const AQPCharacterPlayer* player)
	{
		const AQPPlayerController* const controller = player->IsLocallyControlled() ? player->GetQPPlayerController() : nullptr;
		if (AQPHUD* const hud = controller ? controller->GetHUD<AQPHUD>() : nullptr)
		{
			hud->OpenInteractUI(LoadSample<UQPInteractWidget>(TEXT("Interface/Window_Thing")), thing);
		}
	}

	const FScriptBodyRegistration OpenCrate(
		TEXT("Windows.OpenCrate"), MakeScriptBody([](AQPCrate* self, AQPCharacterPlayer* player) { Open(self, player); }));

	const FScriptBodyRegistration TellOfCrate(TEXT("Windows.TellOfCrate"),
		MakeScriptBody(
			[](AQPCrate* self, AQPCharacterPlayer* player, const FUseState&)
			{
				return FText::Format(
					FText::FromStringTable(TEXT("Buildables_UI"), TEXT("Buildables/LookAtDescription/DefaultConfigure/Pattern")),
					player->GetUseKeyName(), self->GetActorRepresentationText());
			}));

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
