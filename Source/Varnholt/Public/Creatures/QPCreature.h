#pragma once

#include "Character/QPCharacterBase.h"
#include "QPCreature.generated.h"

/** Whoever lives wild. A creature controller decides for it. */
UCLASS(Abstract)
class VARNHOLT_API AQPCreature : public AQPCharacterBase
{
	GENERATED_BODY()
public:
	explicit AQPCreature(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Some players cannot stand them: rules keep them away. */
	bool IsArachnid() const { return mIsArachnid; }
	/** Nobody should shoot it by mistake: weapons that seek their target prefer others. */
	bool IsProtected() const { return mIsProtected; }
	/** How near players come before it minds them; 0 = it minds nobody who leaves it alone. */
	float GetAggroDistance() const { return mAggroDistance; }

protected:
	void Died(AActor* thisActor) override;

	UPROPERTY(EditDefaultsOnly)
	bool mIsArachnid = false;
	UPROPERTY(EditDefaultsOnly)
	bool mIsProtected = false;
	UPROPERTY(EditDefaultsOnly)
	float mAggroDistance = 0.f;
};
