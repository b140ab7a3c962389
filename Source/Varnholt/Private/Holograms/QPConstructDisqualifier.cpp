#include "Holograms/QPConstructDisqualifier.h"

#include "VarnholtLog.h"

UQPConstructDisqualifier::UQPConstructDisqualifier()
	: mDisqfualifyingText(
		  FText::FromStringTable(TEXT("Messages_UI"), TEXT("ConstructDisqualifiers/Generic/ThisShouldNeverBeSeen")))
{
}

FText UQPConstructDisqualifier::GetDisqualifyingText(TSubclassOf<UQPConstructDisqualifier> inClass)
{
	if (const UQPConstructDisqualifier* const defaults = inClass.GetDefaultObject())
	{
		return defaults->mDisqfualifyingText;
	}
	UE_LOG(LogGame, Warning, TEXT("UQPConstructDisqualifier::GetDisqualifyingText, class was nullpeter."));
	return FText::FromString(TEXT("N/A"));
}

bool UQPConstructDisqualifier::GetIsSoftDisqualifier(TSubclassOf<UQPConstructDisqualifier> inClass)
{
	if (const UQPConstructDisqualifier* const defaults = inClass.GetDefaultObject())
	{
		return defaults->mIsSoftDisqualifier;
	}
	UE_LOG(LogGame, Warning, TEXT("UQPConstructDisqualifier::GetIsSoftDisqualifier, class was nullpeter."));
	return false;
}
