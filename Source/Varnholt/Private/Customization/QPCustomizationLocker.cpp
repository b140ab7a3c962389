#include "Customization/QPCustomizationLocker.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseState.h"
#include "Components/StaticMeshComponent.h"
#include "Interface/QPOutlineComponent.h"

void AQPCustomizationLocker::StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	Super::StartIsLookedAt_Implementation(byCharacter, state);
	const UStaticMeshComponent* const part = Cast<UStaticMeshComponent>(state.UseComponent.Get());
	UQPOutlineComponent* const outline = byCharacter ? byCharacter->GetOutline() : nullptr;
	if (UStaticMeshComponent* const proxy = part && outline ? outline->FindOrAddOutlineProxy(this, TEXT("Locker")) : nullptr)
	{
		proxy->SetWorldTransform(part->GetComponentTransform());
		proxy->SetStaticMesh(part->GetStaticMesh());
	}
}
