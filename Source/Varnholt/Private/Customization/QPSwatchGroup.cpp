#include "Customization/QPSwatchGroup.h"

UQPSwatchGroup::UQPSwatchGroup() : mGroupName(NSLOCTEXT("Swatch Groups", "UQPSwatchGroup", "This should never be seen!")) {}

UQPSwatchGroup::UQPSwatchGroup(const TCHAR* nameKey) : mGroupName(FText::FromStringTable(TEXT("Customization_Data"), nameKey)) {}
