#pragma once

#include "GameplayTagContainer.h"
#include "Misc/Variant.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SignalrySubsystem.generated.h"

class APlayerController;

/** An event in the game: its tag, the players who caused it, and an amount or a text. */
struct FGameplayEvent
{
	FGameplayTag Tag;
	/** Can contain all players, one, or none. */
	TArray<APlayerController*> Instigators;
	/** Empty, an int32 or a string. */
	FVariant Payload;
};

/**
 * Notifies listeners of events in the game, for achievements, statistics and error messages. Game thread only. Exists on the server and
 * on all clients.
 */
UCLASS()
class SIGNALRY_API USignalrySubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	using FOnGameplayEvent = TDelegate<void(const FGameplayEvent&)>;

	/** For tests: if true, new games have no such subsystem. */
	static bool bIsAbsent;
	bool ShouldCreateSubsystem(UObject* outer) const override { return !bIsAbsent; }

	/** Calls the listeners before it returns, in the order in which they were added. Listeners may dispatch further events. */
	void DispatchGameplayEvent(FGameplayTag tag, const TArray<APlayerController*>& instigators, FVariant payload = FVariant());
	/** Dispatches an event. Has no effect if the tag is invalid, or if the game has no such subsystem. */
	static void Tell(const UGameInstance* game, const FGameplayTag& tag, const TArray<APlayerController*>& instigators,
		FVariant payload = FVariant(int32(1)));

	FDelegateHandle AddOnGameplayEventDelegate(FOnGameplayEvent listener);
	void RemoveOnGameplayEventDelegate(FDelegateHandle handle);

	/** One of the newest events, which are stored in order. Contains only the number of instigators, because they may be destroyed. */
	struct FRecord
	{
		FGameplayTag Tag;
		int32 NumInstigators;
		FVariant Payload;
	};
	const TArray<FRecord>& GetRecords() const { return Records; }
	void ClearRecords() { Records.Empty(); }

private:
	struct FListener
	{
		FDelegateHandle Handle;
		FOnGameplayEvent Delegate;
	};

	TArray<FListener> Listeners;
	TArray<FRecord> Records;
};
