#include "Player/QPPlayerController.h"

#include "Net/Replication.h"
#include "Player/QPRemoteCallObject.h"
#include "UObject/ObjectGlobals.h"

void AQPPlayerController::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPlayerController, mRemoteCallObjects);
}

UQPRemoteCallObject* AQPPlayerController::RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass)
{
	UQPRemoteCallObject* const known = GetRemoteCallObjectOfClass(inClass);
	if (IsValid(known))
	{
		return known;
	}
	UQPRemoteCallObject* const object = NewObject<UQPRemoteCallObject>(this, inClass);
	AddReplicatedSubObject(object);
	mRemoteCallObjects.Add(object);
	return object;
}

UQPRemoteCallObject* AQPPlayerController::GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const
{
	check(inClass);
	for (UQPRemoteCallObject* const object : mRemoteCallObjects)
	{
		if (object && object->IsA(inClass))
		{
			return object;
		}
	}
	return nullptr;
}
