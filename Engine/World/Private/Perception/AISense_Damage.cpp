#include "Perception/AISense_Damage.h"

#include "GameFramework/Actor.h"

static TArray<FAIDamageReport> Reports;
static constexpr int32 MaxReports = 256;

void UAISense_Damage::ReportDamageEvent(
	UObject*, AActor* damagedActor, AActor* instigator, float amount, FVector eventLocation, FVector hitLocation, FName tag)
{
	if (Reports.Num() == MaxReports)
	{
		Reports.RemoveAt(0, MaxReports / 2);
	}
	Reports.Add({damagedActor, instigator, amount, eventLocation, hitLocation, tag});
}

const TArray<FAIDamageReport>& UAISense_Damage::GetReports()
{
	return Reports;
}
