#pragma once

#include "Character/QPCharacterBase.h"
#include "QPCreature.generated.h"

/** Whoever lives wild. A creature controller decides for it. */
UCLASS(Abstract)
class VARNHOLT_API AQPCreature : public AQPCharacterBase
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	/** Some players cannot stand them: rules keep them away. */
	bool IsArachnid() const { return mIsArachnid; }

protected:
	void Died(AActor* thisActor) override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsArachnid = false;
};
