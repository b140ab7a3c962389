#pragma once

#include "CommonSessionTypes.h"
#include "OnlineAsyncOperation.h"
#include "SessionMigrationSequence.generated.h"

class UGameInstance;
class UWorld;

/** Takes a game from where it is into a session: a new one on this machine, or somebody else's. */
UCLASS()
class NETLACE_API USessionMigrationSequence : public UOnlineAsyncOperation
{
	GENERATED_BODY()

public:
	/** The very object that users hold afterwards. Null for an address. */
	USessionInformation* GetSessionInformation() const { return SessionInformation; }
	/** The session is there; travel comes next. */
	FDelegateHandle AddOnSessionSetupCompleteDelegate(FSimpleDelegate listener)
	{
		return OnSetupComplete.Add(MoveTemp(listener));
	}

	/** Whether others may come in, and which kind of session it is. */
	USessionDefinition* GetSessionDefinition() const { return SessionDefinition; }

protected:
	void Run() override;
	void OnEnded(bool success) override;

	/** The session is announced: `TravelSoon` lets it go on. */
	virtual void Prepare() { TravelSoon(); }
	void TravelSoon();
	/** Where to go, with what the host shall know about the users. */
	virtual FString MakeTravelURL(const TMap<FString, FString>& loginOptions) const { return FString(); }
	/** The people who play here come along. */
	virtual bool BringsGuests() const { return false; }
	/** False for a world to which the game was sent back. */
	virtual bool IsDestination(const UWorld* world) const { return true; }
	virtual void OnArrived(UWorld* world) {}
	UGameInstance* GetGameInstance() const;
	/** Something went wrong in a world, perhaps this game's; null: in one that never came to be. */
	void OnFailure(const UWorld* world);

	UPROPERTY()
	TObjectPtr<USessionInformation> SessionInformation;
	UPROPERTY()
	TObjectPtr<USessionDefinition> SessionDefinition;

private:
	void Travel();
	void OnMapLoaded(UWorld* world);

	/** Where the users were before they set out. */
	UPROPERTY()
	TMap<TObjectPtr<ULocalUserInfo>, TObjectPtr<USessionInformation>> SessionsBefore;
	FSimpleMulticastDelegate OnSetupComplete;
	FDelegateHandle MapLoadedHandle;
	FDelegateHandle TravelFailureHandle;
};
