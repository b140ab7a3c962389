// Round menus: the number keys choose, while one is open.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPEmote.h"
#include "Progression/QPUnlockSubsystem.h"

namespace
{
	/** Those that players have earned, in that order. */
	bool ChooseEmote(UQPInteractWidget* wheel, int32 index)
	{
		AQPCharacterPlayer* const body = wheel->GetOwningPlayerPawn<AQPCharacterPlayer>();
		const AQPUnlockSubsystem* const progress = AQPUnlockSubsystem::Get(body);
		TArray<TSubclassOf<UQPEmote>> emotes;
		if (progress)
		{
			progress->GetUnlockedEmotes(emotes);
		}
		if (!emotes.IsValidIndex(index))
		{
			return false;
		}
		body->PlayEmote(emotes[index]);
		return true;
	}

	const FScriptBodyRegistration Emotes(TEXT("Emotes.Choose"), MakeScriptBody(&ChooseEmote));
}
