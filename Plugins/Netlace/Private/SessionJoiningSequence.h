#pragma once

#include "SessionMigrationSequence.h"
#include "SessionJoiningSequence.generated.h"

/** Travels to a session that somebody else hosts. */
UCLASS()
class USessionJoiningSequence : public USessionMigrationSequence
{
	GENERATED_BODY()

public:
	void SetUp(const FSessionJoinParams& params);

protected:
	void Prepare() override;
	void OnEnded(bool success) override;
	bool IsDestination(const UWorld* world) const override;
	void OnArrived(UWorld* world) override;
	FString MakeTravelURL(const TMap<FString, FString>& loginOptions) const override;

private:
	FString Address;
	FDelegateHandle NetworkFailureHandle;
};
