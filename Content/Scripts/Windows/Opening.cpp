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
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	/** On the player's own machine. */
	void Open(AActor* thing, const AQPCharacterPlayer* player, const TCHAR* window = TEXT("Interface/Window_Thing"))
	{
		const AQPPlayerController* const controller = player->IsLocallyControlled() ? player->GetQPPlayerController() : nullptr;
		if (AQPHUD* const hud = controller ? controller->GetHUD<AQPHUD>() : nullptr)
		{
			hud->OpenInteractUI(LoadSample<UQPInteractWidget>(window), thing);
		}
	}

	FText TellHowToOpen(const AQPCharacterPlayer* player, const FText& thing)
	{
		return FText::Format(
			FText::FromStringTable(TEXT("Buildables_UI"), TEXT("Buildables/LookAtDescription/DefaultConfigure/Pattern")),
			player->GetUseKeyName(), thing);
	}

	const FScriptBodyRegistration OpenCrate(
		TEXT("Windows.OpenCrate"), MakeScriptBody([](AQPCrate* self, AQPCharacterPlayer* player) { Open(self, player); }));

	const FScriptBodyRegistration TellOfCrate(
		TEXT("Windows.TellOfCrate"), MakeScriptBody([](AQPCrate* self, AQPCharacterPlayer* player, const FUseState&)
										 { return TellHowToOpen(player, self->GetActorRepresentationText()); }));

	/** Its trunk; anywhere else, players get in. */
	const FScriptBodyRegistration UseTruck(TEXT("Truck.Use"),
		MakeScriptBody(
			[](AQPWheeledVehicle* self, AQPCharacterPlayer* player, const FUseState& state)
			{
				state.State == UQPUseState_WorkBench::StaticClass() ? Open(self, player, TEXT("Interface/Window_Trunk"))
																	: self->OnUse_Implementation(player, state);
			}));
	const FScriptBodyRegistration TellOfTruck(
		TEXT("Truck.Tell"), MakeScriptBody(
								[](AQPWheeledVehicle* self, AQPCharacterPlayer* player, const FUseState& state)
								{
									return state.State == UQPUseState_WorkBench::StaticClass()
											   ? TellHowToOpen(player, self->mDisplayName)
											   : self->GetLookAtDecription_Implementation(player, state);
								}));
	const FScriptBodyRegistration OpenRecorder(TEXT("Truck.OpenRecorder"),
		MakeScriptBody([](AQPWheeledVehicle* self) { Open(self, self->GetDriver(), TEXT("Interface/Window_Recorder")); }));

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
