#pragma once

#include "SessionMigrationSequence.h"
#include "SessionHostingSequence.generated.h"

class ISessionCreationInteractionHandler;
enum class EOfflineSessionPromptResult : uint8;

/** Makes a session on this machine and travels to its map. Without its online service it may go on offline, if the player wants that. */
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
	/** Others may come in. */
	bool IsOpen() const;
	ISessionCreationInteractionHandler* FindHandler() const;
	void OnAnswer(EOfflineSessionPromptResult answer);

	UPROPERTY()
	FCommonSessionCreationSettings Settings;
	bool bIsOnline = true;
	bool bIsAsking = false;
};
