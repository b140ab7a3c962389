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
	return RUN_ALL_TESTS();
}
