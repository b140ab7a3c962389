#include "Progression/QPAudioMessage.h"

#include "Progression/QPMessage.h"
#include "VarnholtLog.h"

int32 UQPAudioMessage::GetMessagePriority() const
{
	return mMessage ? int32(mMessage->mPriority) : 0;
}

void UQPAudioMessage::StartPlayback()
{
	UE_LOG(LogNarrative, Warning, TEXT("%s: messages cannot be heard yet; %s ends at once."), *GetName(), *GetNameSafe(mMessage));
	FinishPlayback();
}
