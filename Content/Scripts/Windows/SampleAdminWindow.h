#pragma once

#include "Engine/TimerHandle.h"
#include "SampleListWindow.h"
#include "Saving/SaveHeader.h"
#include "SampleAdminWindow.generated.h"

class AQPAdminInterface;

/** Window for administrators with the players and saves of the server. Opened from the pause menu. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleAdminWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;
	void List();

private:
	/** Null if the player is not an administrator, or not any more. */
	AQPAdminInterface* GetAdmin() const;
	void AskForSaves();
	UFUNCTION()
	void HearSaves(bool success, const TArray<FSaveHeader>& saveGames);
	UFUNCTION()
	void HearDeleted(bool success) { AskForSaves(); }

	TArray<FSaveHeader> Saves;
	FTimerHandle Asking;
};
