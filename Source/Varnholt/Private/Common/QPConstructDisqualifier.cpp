#include "Common/QPConstructDisqualifier.h"

#include "VarnholtLog.h"

UQPConstructDisqualifier::UQPConstructDisqualifier()
	: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/Generic/ThisShouldNeverBeSeen"))
{
}

UQPConstructDisqualifier::UQPConstructDisqualifier(const TCHAR* textKey, bool isSoft)
	: mDisqfualifyingText(FText::FromStringTable(TEXT("Messages_UI"), textKey)), mIsSoftDisqualifier(isSoft)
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
