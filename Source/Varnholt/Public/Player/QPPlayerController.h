#pragma once

#include "Player/QPPlayerControllerBase.h"
#include "Templates/SubclassOf.h"
#include "QPPlayerController.generated.h"

class UQPRemoteCallObject;

/** Where a player's wishes become deeds: the one actor through which a client may ask the server for something. */
UCLASS()
class VARNHOLT_API AQPPlayerController : public AQPPlayerControllerBase
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Server: gives the player an object of that class, unless there is one. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass);
	/** The player's first object of that class or below it. On a client, null until it has arrived. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const;
	template <typename T>
	T* GetRemoteCallObjectOfClass() const
	{
		return static_cast<T*>(GetRemoteCallObjectOfClass(T::StaticClass()));
	}

private:
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPRemoteCallObject>> mRemoteCallObjects;
};
