#pragma once

#include "Containers/Array.h"
#include "Math/Vector.h"
#include "UObject/NameTypes.h"
#include "UObject/Object.h"
#include "UObject/WeakObjectPtr.h"
#include "AISense_Damage.generated.h"

class AActor;

/** Damage report for AI senses. */
struct FAIDamageReport
{
	TWeakObjectPtr<AActor> DamagedActor;
	TWeakObjectPtr<AActor> Instigator;
	float Amount = 0.f;
	FVector Location;
	FVector HitLocation;
	FName Tag;
};

/** Collects damage reports for AI. Keeps the latest reports of all worlds. No AI uses them yet. */
UCLASS()
class ENGINE_API UAISense_Damage : public UObject
{
	GENERATED_BODY()

public:
	static void ReportDamageEvent(UObject* worldContext, AActor* damagedActor, AActor* instigator, float amount,
		FVector eventLocation, FVector hitLocation, FName tag = NAME_None);
	static const TArray<FAIDamageReport>& GetReports();
};
