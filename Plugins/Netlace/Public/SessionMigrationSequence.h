#pragma once

#include "CommonSessionTypes.h"
#include "OnlineAsyncOperation.h"
#include "SessionMigrationSequence.generated.h"

class UGameInstance;
class UWorld;

/** Moves a game into a session: a new one on this computer, or one that somebody else hosts. */
UCLASS()
class NETLACE_API USessionMigrationSequence : public UOnlineAsyncOperation
{
	GENERATED_BODY()

public:
	/** Returns the session to which the users belong after the sequence has succeeded. */
	USessionInformation* GetSessionInformation() const { return SessionInformation; }
	/** Called when the session is set up, right before the travel. */
	FDelegateHandle AddOnSessionSetupCompleteDelegate(FSimpleDelegate listener)
	{
		return OnSetupComplete.Add(MoveTemp(listener));
	}

	/**
	 * Returns the kind of session, which also defines whether other players can join. Null if the sequence joins a session of another host.
	 */
	USessionDefinition* GetSessionDefinition() const { return SessionDefinition; }

protected:
	void Run() override;
	void OnEnded(bool success) override;

	/** Prepares the session. Has to call `TravelSoon` to continue. */
	virtual void Prepare() { TravelSoon(); }
	void TravelSoon();
	/** Returns the URL to travel to. loginOptions identify the users to the host. */
	virtual FString MakeTravelURL(const TMap<FString, FString>& loginOptions) const { return FString(); }
	/** Returns true if the players who are connected to this computer travel along. */
	virtual bool BringsGuests() const { return false; }
	/**
	 * Called when a world was loaded. Returns false if it is not the world of the session, for example because the game was sent back to
	 * the menu.
	 */
	virtual bool IsDestination(const UWorld* world) const { return true; }
	virtual void OnArrived(UWorld* world) {}
	UGameInstance* GetGameInstance() const;
	/** Called after a failure. Ends the sequence if the world belongs to this game, or is null because it was never created. */
	void OnFailure(const UWorld* world);

	UPROPERTY()
	TObjectPtr<USessionInformation> SessionInformation;
	UPROPERTY()
	TObjectPtr<USessionDefinition> SessionDefinition;

private:
	void Travel();
	void OnMapLoaded(UWorld* world);

	/** Sessions of the users before the travel. */
	UPROPERTY()
	TMap<TObjectPtr<ULocalUserInfo>, TObjectPtr<USessionInformation>> SessionsBefore;
	FSimpleMulticastDelegate OnSetupComplete;
	FDelegateHandle MapLoadedHandle;
	FDelegateHandle TravelFailureHandle;
};
