#include "Perception/AISense_Hearing.h"

#include "GameFramework/Actor.h"

static TArray<FAINoiseReport> Reports;
static constexpr int32 MaxReports = 256;

void UAISense_Hearing::ReportNoiseEvent(
	UObject*, FVector noiseLocation, float loudness, AActor* instigator, float maxRange, FName tag)
{
	if (Reports.Num() == MaxReports)
	{
		Reports.RemoveAt(0, MaxReports / 2);
	}
	Reports.Add({instigator, noiseLocation, loudness, maxRange, tag});
}

const TArray<FAINoiseReport>& UAISense_Hearing::GetReports()
{
	return Reports;
}

void UAISense_Hearing::ClearReports()
{
	Reports.Empty();
}
