#pragma once

#include "Containers/Array.h"
#include "Math/Vector.h"
#include "UObject/NameTypes.h"
#include "UObject/Object.h"
#include "UObject/WeakObjectPtr.h"
#include "AISense_Hearing.generated.h"

class AActor;

/** Noise report for AI senses. */
struct FAINoiseReport
{
	TWeakObjectPtr<AActor> Instigator;
	FVector Location;
	float Loudness = 1.f;
	/** Distance at which the noise can be heard, in cm. 0 means the listener's own hearing range. */
	float MaxRange = 0.f;
	FName Tag;
};

/** Collects noise reports for AI. Keeps the latest reports of all worlds. No AI uses them yet. */
UCLASS()
class ENGINE_API UAISense_Hearing : public UObject
{
	GENERATED_BODY()

public:
	static void ReportNoiseEvent(UObject* worldContext, FVector noiseLocation, float loudness = 1.f, AActor* instigator = nullptr,
		float maxRange = 0.f, FName tag = NAME_None);
	static const TArray<FAINoiseReport>& GetReports();
	/** Called by tests, which count reports. */
	static void ClearReports();
};
