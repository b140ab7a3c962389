#pragma once

#include "SessionMigrationSequence.h"
#include "SessionHostingSequence.generated.h"

class ISessionCreationInteractionHandler;
enum class EOfflineSessionPromptResult : uint8;

/**
 * Creates a session on this computer and travels to its map. If the online service is not available, asks the player whether to continue
 * offline.
 */
UCLASS()
class USessionHostingSequence : public USessionMigrationSequence
{
	GENERATED_BODY()

public:
	void SetUp(const FCommonSessionCreationSettings& settings);

protected:
	void Prepare() override;
	void OnEnded(bool success) override;
	FString MakeTravelURL(const TMap<FString, FString>& loginOptions) const override;
	bool BringsGuests() const override;
	bool IsDestination(const UWorld* world) const override;
	void OnArrived(UWorld* world) override;

private:
	bool CanBeOnline() const;
	/** Returns true if other players can join. */
	bool IsOpen() const;
	ISessionCreationInteractionHandler* FindHandler() const;
	void OnAnswer(EOfflineSessionPromptResult answer);

	UPROPERTY()
	FCommonSessionCreationSettings Settings;
	bool bIsOnline = true;
	bool bIsAsking = false;
};
