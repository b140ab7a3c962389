#include "SampleThingRequests.h"

#include "GameFramework/Actor.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "SampleRequests.h"
#include "SampleTextLine.h"

void USampleThingRequests::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(USampleThingRequests, bIsThere, COND_InitialOnly);
}

AActor* USampleThingRequests::FindOpened() const
{
	const USampleRequests* const requests = GetOwnerPlayerController()->GetRemoteCallObjectOfClass<USampleRequests>();
	AActor* const thing = requests ? requests->GetOpened() : nullptr;
	return thing && requests->HasOpen(thing) ? thing : nullptr;
}

bool USampleThingRequests::HasOpen(const AActor* thing) const
{
	return thing && FindOpened() == thing;
}

FString USampleThingRequests::TidyName(const FString& name)
{
	return name.TrimStartAndEnd().Left(USampleTextLine::MaxNameLength);
}
