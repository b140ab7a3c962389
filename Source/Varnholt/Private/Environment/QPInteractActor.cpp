#include "Environment/QPInteractActor.h"

#include "Character/QPCharacterPlayer.h"

void AQPInteractActor::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	check(byCharacter);
	OnInteract(byCharacter);
}
