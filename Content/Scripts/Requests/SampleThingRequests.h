#pragma once

#include "Player/QPRemoteCallObject.h"
#include "SampleThingRequests.generated.h"

class AActor;

/**
 * Base class for the requests of one kind of window. Each player automatically gets one object of each derived class.
 *
 *	USampleRequests::Get<USampleMachineRequests>(player)->Server_SetRecipe(machine, recipe);
 *
 * Server functions have to check `GetOpened` or `HasOpen` first, so that players can only change the object that they have open.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleThingRequests : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	/** Removes spaces around the name and limits its length. */
	static FString TidyName(const FString& name);
	/** Returns true if the player has the object open and in reach. */
	bool HasOpen(const AActor* thing) const;
	/** Returns the object that the player has open and in reach. Null if there is none, or if it has another type. */
	template <typename T = AActor>
	T* GetOpened() const
	{
		return Cast<T>(FindOpened());
	}

private:
	AActor* FindOpened() const;

	/** Needed because objects without replicated members are not sent to clients. */
	UPROPERTY(Replicated)
	bool bIsThere = true;
};
