// Opens the windows of crates, vehicles and workbenches, and provides their texts for the player who looks at them.

#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "GameFramework/PlayerState.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "SampleUseStates.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	/** Opens the window if the player is the local one. */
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

	/** Opens the trunk if the player looks at it. Otherwise the player gets in. */
	const FScriptBodyRegistration UseTruck(TEXT("Truck.Use"),
		MakeScriptBody(
			[](AQPWheeledVehicle* self, AQPCharacterPlayer* player, const FUseState& state)
			{
				state.State == UQPUseState_WorkBench::StaticClass() ? Open(self, player, TEXT("Interface/Window_Trunk"))
																	: self->OnUse_Implementation(player, state);
			}));
	const FScriptBodyRegistration TellOfTruck(TEXT("Truck.Tell"),
		MakeScriptBody(
			[](AQPWheeledVehicle* self, AQPCharacterPlayer* player, const FUseState& state)
			{
				const FString name = self->mDisplayName.ToString();
				// The use state is empty if another player has the trunk open.
				if (!state.State)
				{
					return FText::FromString(FString::Printf(TEXT("Somebody has the trunk of the %s open"), *name));
				}
				return state.State == UQPUseState_WorkBench::StaticClass()
						   ? TellHowToOpen(
								 player, FText::FromString(FString::Printf(
											 TEXT("the trunk and the tank of the %s. To drive it, get in at its side"), *name)))
						   : self->GetLookAtDecription_Implementation(player, state);
			}));
	const FScriptBodyRegistration OpenRecorder(TEXT("Truck.OpenRecorder"),
		MakeScriptBody([](AQPWheeledVehicle* self) { Open(self, self->GetDriver(), TEXT("Interface/Window_Recorder")); }));

	const FScriptBodyRegistration UseBench(TEXT("Bench.UpdateUseState"),
		MakeScriptBody(
			[](AActor* self, AQPCharacterPlayer* player, const FVector&, UPrimitiveComponent*, FUseState& state)
			{
				state.SetUseState(USampleRequests::FindUser(*self, player) ? USampleUseState_Taken::StaticClass()
																		   : UQPUseState_WorkBench::StaticClass());
			}));
	const FScriptBodyRegistration TellOfBench(TEXT("Bench.Tell"),
		MakeScriptBody(
			[](AQPBuildable* self, AQPCharacterPlayer* player, const FUseState& state)
			{
				const AQPCharacterPlayer* const user = USampleRequests::FindUser(*self, player);
				return user ? FText::FromString(FString::Printf(TEXT("%s works at the %s"),
								  user->GetPlayerState() ? *user->GetPlayerState()->GetPlayerName() : TEXT("Somebody"),
								  *self->mDisplayName.ToString()))
							: self->GetLookAtDecription_Implementation(player, state);
			}));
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
