#pragma once

#include "Engine/TimerHandle.h"
#include "SampleListWindow.h"
#include "Saving/SaveHeader.h"
#include "SampleAdminWindow.generated.h"

class AQPAdminInterface;

/** For administrators: who plays, and the saves of the server. Opened over the pause menu. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleAdminWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;
	void List();

private:
	/** Null for everybody else, and for whoever has just lost the right. */
	AQPAdminInterface* GetAdmin() const;
	void AskForSaves();
	UFUNCTION()
	void HearSaves(bool success, const TArray<FSaveHeader>& saveGames);
	UFUNCTION()
	void HearDeleted(bool success) { AskForSaves(); }

	TArray<FSaveHeader> Saves;
	FTimerHandle Asking;
};
