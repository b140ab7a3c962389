#include "Environment/QPInteractActor.h"

#include "Character/QPCharacterPlayer.h"

void AQPInteractActor::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	check(byCharacter);
	OnInteract(byCharacter);
}

void AQPInteractActor::UpdateUseState_Implementation(
	AQPCharacterPlayer*, const FVector&, UPrimitiveComponent*, FUseState& out_useState)
{
	out_useState.SetUseState(UQPUseState_Valid::StaticClass());
}
