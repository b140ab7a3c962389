#include "Progression/QPMessage.h"

#include "VarnholtLog.h"

bool GSuppressAllQPAudioMessages = false;

UQPMessageSender* UQPMessageSender::GetSenderDefaultObject(TSubclassOf<UQPMessageSender> inClass)
{
	UE_CLOG(!inClass, LogGame, Log, TEXT("no class provided in UQPMessageSender::GetSenderDefaultObject"));
	return inClass ? inClass->GetDefaultObject<UQPMessageSender>() : nullptr;
}
