#include "Customization/QPSwatchGroup.h"

#include "VarnholtLog.h"

UQPSwatchGroup::UQPSwatchGroup() : mGroupName(NSLOCTEXT("Swatch Groups", "UQPSwatchGroup", "This should never be seen!")) {}

UQPSwatchGroup::UQPSwatchGroup(const TCHAR* nameKey) : mGroupName(FText::FromStringTable(TEXT("Customization_Data"), nameKey)) {}

FText UQPSwatchGroup::GetGroupName(TSubclassOf<UQPSwatchGroup> inClass)
{
	if (const UQPSwatchGroup* const group = inClass.GetDefaultObject())
	{
		return group->mGroupName;
	}
	UE_LOG(LogGame, Warning, TEXT("QPSwatchGroup::GetGroupName: class was null"));
	return FText::FromString(TEXT("N/A"));
}
