// The sequencer window, in which players plan a camera flight.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Interface/QPPhotoModeManager.h"
#include "Interface/QPSequencerWidget.h"
#include "SampleWidgets.h"

namespace
{
	/** Shows time and number of keys at the cursor: "1.50 s: 3 keys" */
	void ShowCursor(UQPSequencerWidget* window)
	{
		const AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(window);
		if (!manager)
		{
			return;
		}
		const FQPSequence flight = manager->GetCurrentSequence();
		const FFrameTime cursor = window->GetCurrentFrameTime();
		const auto isHere = [cursor](const FQPSequenceSection& section) { return section.SectionFrameTime == cursor; };
		const int32 count = int32(flight.LocationTrack.VectorSections.ContainsByPredicate(isHere)) +
							int32(flight.RotationTrack.VectorSections.ContainsByPredicate(isHere)) +
							int32(flight.FOVTrack.FloatSections.ContainsByPredicate(isHere));
		ShowText(
			*window, TEXT("Cursor"), FString::Printf(TEXT("%.2f s: %d keys"), FQPSequence::FrameRate.AsSeconds(cursor), count));
	}

	void Start(UQPSequencerWidget* window)
	{
		if (AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(window))
		{
			BindSampleButtons(*window, *manager);
		}
		ShowCursor(window);
	}

	/** Deletes all keyframes at the time of the cursor. */
	void Delete(UQPSequencerWidget* window)
	{
		if (AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(window))
		{
			const FFrameTime cursor = window->GetCurrentFrameTime();
			manager->RemovePlayerLocation(cursor);
			manager->RemovePlayerRotation(cursor);
			manager->RemovePlayerFOV(cursor);
			ShowCursor(window);
		}
	}

	const FScriptBodyRegistration Begin(TEXT("Sequencer.Start"), MakeScriptBody(&Start));
	const FScriptBodyRegistration Show(TEXT("Sequencer.ShowCursor"), MakeScriptBody(&ShowCursor));
	const FScriptBodyRegistration DeleteKeys(TEXT("Sequencer.Delete"), MakeScriptBody(&Delete));
}
