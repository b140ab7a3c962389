#include "Blueprints/QPBlueprintShortcut.h"

#include "Net/Replication.h"
#include "Templates/Casts.h"

void UQPBlueprintShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPBlueprintShortcut, mBlueprintName, COND_OwnerOnly);
}

void UQPBlueprintShortcut::SetBlueprintName(FString inBlueprintName, bool silent)
{
	mBlueprintName = inBlueprintName;
	NotifyShortcutSet(silent);
}

FString UQPBlueprintShortcut::DescribeShortcut_Implementation() const
{
	return FString::Printf(TEXT("Blueprint '%s'"), *mBlueprintName);
}

bool UQPBlueprintShortcut::IsSame_Implementation(const UQPHotbarShortcut* shortcut) const
{
	const UQPBlueprintShortcut* const other = Cast<UQPBlueprintShortcut>(shortcut);
	return other && other->mBlueprintName == mBlueprintName && Super::IsSame_Implementation(shortcut);
}
