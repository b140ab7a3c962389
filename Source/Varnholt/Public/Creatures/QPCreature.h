#pragma once

#include "Character/QPCharacterBase.h"
#include "QPCreature.generated.h"

/** Whoever lives wild. A creature controller decides for it. */
UCLASS(Abstract)
class VARNHOLT_API AQPCreature : public AQPCharacterBase
{
	GENERATED_BODY()

protected:
	void Died(AActor* thisActor) override;
};
