#include "Interface/QPGameUI.h"
#include "Progression/QPAudioMessage.h"
#include "Progression/QPMessage.h"
#include "VarnholtLog.h"

void UQPGameUI::AddPendingMessages(const TArray<UQPMessage*>& messages)
{
	UE_LOG(LogNarrative, Warning, TEXT("%s: %d messages are not heard, as nothing plays them yet."), *GetName(), messages.Num());
}

void UQPGameUI::HandlePendingMessages(float deltaSeconds) {}

void UQPGameUI::PlayAudioMessage(UQPMessage* message, TSubclassOf<UQPAudioMessage> messageClass)
{
	UE_LOG(LogNarrative, Warning, TEXT("%s: %s is not heard, as nothing plays it yet."), *GetName(), *GetNameSafe(message));
}

bool UQPGameUI::ShouldSuppressMessage(UQPMessage* message) const
{
	return false;
}
