#pragma once

#include "Player/QPRemoteCallObject.h"
#include "SampleThingRequests.generated.h"

class AActor;

/**
 * What the window of one kind of thing asks of the server. A subject is a class derived from it in a file of its own: each player gets an
 * object of it by itself.
 *
 *	USampleRequests::Get<USampleMachineRequests>(player)->Server_SetRecipe(machine, recipe);
 *
 * Its calls begin with `GetOpened` or `HasOpen`: whatever concerns another thing than the one that this player has open does nothing.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleThingRequests : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	/** As players may call things: without blanks around it, and not too long. */
	static FString TidyName(const FString& name);
	/** And can still reach it. */
	bool HasOpen(const AActor* thing) const;
	/** What the player has open and can still reach; null if it is of another type. */
	template <typename T = AActor>
	T* GetOpened() const
	{
		return Cast<T>(FindOpened());
	}

private:
	AActor* FindOpened() const;

	/** Objects without replicated members are not sent. */
	UPROPERTY(Replicated)
	bool bIsThere = true;
};
