#include "Async/TaskGraphInterfaces.h"
#include "Core/TestHooks.h"
#include "FatalError.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"

int main(int argc, char** argv)
{
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	const int result = RUN_ALL_TESTS();
	// As the host does it: a save may still be under way.
	WaitForBackgroundTasks();
	return result;
}
