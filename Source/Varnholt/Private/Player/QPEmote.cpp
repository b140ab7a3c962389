#include "Player/QPEmote.h"

#include "Engine/Texture2D.h"
#include "Items/QPClassDefaults.h"

UTexture2D* UQPEmote::GetEmoteIcon(TSubclassOf<UQPEmote> inClass)
{
	const UQPEmote* const emote = FindClassDefaults(inClass, TEXT("QPEmote::GetEmoteIcon"));
	return emote ? emote->mEmoteIcon.Get() : nullptr;
}

FText UQPEmote::GetEmoteName(TSubclassOf<UQPEmote> inClass)
{
	const UQPEmote* const emote = FindClassDefaults(inClass, TEXT("QPEmote::GetEmoteName"));
	return emote ? emote->mEmoteName : FText::GetEmpty();
}
