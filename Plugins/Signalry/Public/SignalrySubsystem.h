#pragma once

#include "GameplayTagContainer.h"
#include "Misc/Variant.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "SignalrySubsystem.generated.h"

class APlayerController;

/** Something that happened in the game: what, through whom, and how much of it or a text about it. */
struct FGameplayEvent
{
	FGameplayTag Tag;
	/** All players, one, or none. */
	TArray<APlayerController*> Instigators;
	/** Empty, an int32 or a string. */
	FVariant Payload;
};

/** Tells whoever listens what happens in the game: achievements, statistics, error messages. Game thread, every machine. */
UCLASS()
class SIGNALRY_API USignalrySubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	using FOnGameplayEvent = TDelegate<void(const FGameplayEvent&)>;

	/** For tests: games that are made from now on have none. */
	static bool bIsAbsent;
	bool ShouldCreateSubsystem(UObject* outer) const override { return !bIsAbsent; }

	/** Listeners hear it inside the call, in the order in which they were added. They may dispatch again. */
	void DispatchGameplayEvent(FGameplayTag tag, const TArray<APlayerController*>& instigators, FVariant payload = FVariant());
	/** The same for whoever only wants to tell. Nothing happens for a tag that is none, or where the game has no such service. */
	static void Tell(const UGameInstance* game, const FGameplayTag& tag, const TArray<APlayerController*>& instigators,
		FVariant payload = FVariant(int32(1)));

	FDelegateHandle AddOnGameplayEventDelegate(FOnGameplayEvent listener);
	void RemoveOnGameplayEventDelegate(FDelegateHandle handle);

	/** The newest events, in their order. Of the instigators only the number is true: they may be gone. */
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
