#pragma once

#include "Online/QPAdminInterface.h"
#include "AdminListener.generated.h"

/** Records the server's answers to an admin. */
UCLASS()
class UAdminListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void HearSaved(bool success, FText errorMessage) { Heard += success ? TEXT("saved ") : *errorMessage.ToString(); }
	UFUNCTION()
	void HearSaves(bool success, const TArray<FSaveHeader>& saveGames)
	{
		for (const FSaveHeader& save : saveGames)
		{
			Heard += save.SaveName + TEXT(" ");
		}
		Saves = saveGames;
	}
	UFUNCTION()
	void HearDeleted(bool success) { Heard += success ? TEXT("deleted ") : TEXT("kept "); }

	FString Heard;
	TArray<FSaveHeader> Saves;
};
