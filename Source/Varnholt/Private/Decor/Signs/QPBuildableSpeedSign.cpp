#include "Decor/Signs/QPBuildableSpeedSign.h"

#include "Character/QPCharacterPlayer.h"
#include "Interface/QPOutlineComponent.h"

void AQPBuildableSpeedSign::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_USABLE);
}

FText AQPBuildableSpeedSign::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return FText::Format(
		FText::FromStringTable(TEXT("Buildables_UI"), TEXT("Signs/SpeedSign/LookAtDescription/ChangeLimit/Pattern")),
		byCharacter->GetUseKeyName());
}
