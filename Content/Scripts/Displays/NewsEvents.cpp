// Events that appear on the screen as news for a while.

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Equipment/QPGolfCartDispenser.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Machines/QPManufacturerClipboard.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Power/QPCircuitSubsystem.h"
#include "SampleMachineRequests.h"
#include "SampleNewsDisplay.h"
#include "ThingNames.h"

namespace
{
	FString GetName(const UObject* thing)
	{
		const AActor* const actor = Cast<AActor>(thing);
		return actor ? GetThingName(*actor) : FString();
	}

	const FScriptBodyRegistration Copied(TEXT("News.Copied"),
		MakeScriptBody([](const UQPGameUI* screen, UObject* thing, UQPFactoryClipboardSettings*)
			{ USampleNewsDisplay::Tell(screen->GetOwningPlayer(), TEXT("Copied the settings of ") + GetName(thing)); }));
	const FScriptBodyRegistration Pasted(TEXT("News.Pasted"),
		MakeScriptBody(
			[](const UQPGameUI* screen, UObject* thing, UQPFactoryClipboardSettings* settings)
			{
				const auto* const machine = Cast<UQPManufacturerClipboardSettings>(settings);
				const bool lacksChips = machine && (machine->mReachablePotential < machine->mTargetPotential ||
													   machine->mReachableProductionBoost < machine->mTargetProductionBoost);
				USampleNewsDisplay::Tell(screen->GetOwningPlayer(),
					TEXT("Applied the copied settings to ") + GetName(thing) +
						(lacksChips ? TEXT(", but you do not have enough chips for all of them") : TEXT("")));
			}));
	const FScriptBodyRegistration Text(
		TEXT("News.Tell"), MakeScriptBody([](const UQPGameUI* screen, const FText& text)
							   { USampleNewsDisplay::Tell(screen->GetOwningPlayer(), text.ToString()); }));
	const FScriptBodyRegistration Pinged(
		TEXT("News.Pinged"), MakeScriptBody(
								 [](const UQPGameUI* screen, const AQPPlayerState* player, const FVector& place)
								 {
									 if (const APawn* const pawn = screen->GetOwningPlayerPawn())
									 {
										 USampleNewsDisplay::Tell(screen->GetOwningPlayer(),
											 player->GetPlayerName() + TEXT(" points at something ") + TellWay(*pawn, place));
									 }
								 }));

	template <int32 Kind>
	void TellOfHit(const AQPHUD* hud, AQPCharacterBase* character, AActor*)
	{
		static const TCHAR* const Words[] = {TEXT("Hit"), TEXT("Hit a weak spot"), TEXT("Hit its armor")};
		const FString name = GetName(character);
		USampleNewsDisplay::Tell(
			hud->GetOwningPlayerController(), name.IsEmpty() ? Words[Kind] : Words[Kind] + (TEXT(": ") + name));
	}
	const FScriptBodyRegistration Hit(TEXT("News.Hit"), MakeScriptBody(&TellOfHit<0>));
	const FScriptBodyRegistration HitWeakSpot(TEXT("News.HitWeakSpot"), MakeScriptBody(&TellOfHit<1>));
	const FScriptBodyRegistration HitArmour(TEXT("News.HitArmour"), MakeScriptBody(&TellOfHit<2>));

	// Sends news to all players. Needed for events that only occur on the server.
	void TellEverybody(const UObject* world, const FString& news)
	{
		if (AQPChatManager* const chat = AQPChatManager::Get(world))
		{
			chat->TellEverybody(news);
		}
	}
	const FScriptBodyRegistration Batteries(TEXT("News.BatteriesGiveOut"),
		MakeScriptBody(
			[](const AQPCircuitSubsystem* power, float depletion)
			{
				TellEverybody(power,
					FString::Printf(TEXT("The batteries are running out: %.0f%% of their power has been used"), depletion * 100));
			}));
	/** Returns true if all players have received the same news in the last 5 seconds. */
	bool IsRecentNews(const AQPCircuitSubsystem& power, const FString& news)
	{
		constexpr double interval = 5;
		TArray<FChatMessageStruct> messages;
		if (const AQPChatManager* const chat = AQPChatManager::Get(&power))
		{
			chat->GetReceivedChatMessages(messages);
		}
		const double since = power.GetWorld()->GetTimeSeconds() - interval;
		return messages.ContainsByPredicate(
			[&](const FChatMessageStruct& message) { return message.LocalTime > since && message.MessageString == news; });
	}
	const FScriptBodyRegistration Switches(TEXT("News.SwitchesWentOff"),
		MakeScriptBody(
			[](const AQPCircuitSubsystem* power, int32 priority)
			{
				const FString news =
					FString::Printf(TEXT("There is not enough power: all priority switches of group %d were turned off"),
						USampleMachineRequests::SwapTurnAndPriority(priority));
				// Otherwise, a player who turns on the switches of hundreds of grids again and again would fill everybody's chat.
				if (!IsRecentNews(*power, news))
				{
					TellEverybody(power, news);
				}
			}));

	const FScriptBodyRegistration NoRoom(
		TEXT("CartCase.TellError"), MakeScriptBody(
										[](const AQPGolfCartDispenser* cartCase, EGolfCartPlacementError error)
										{
											const AQPCharacterPlayer* const body = cartCase->GetInstigatorCharacter();
											USampleNewsDisplay::Tell(body ? body->GetQPPlayerController() : nullptr,
												error == EGolfCartPlacementError::ERROR_Clearance
													? TEXT("The cart cannot be placed here: another vehicle is in the way")
													: TEXT("The cart cannot be placed here: there is not enough room"));
										}));
}
