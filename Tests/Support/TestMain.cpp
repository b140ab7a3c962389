#include "FatalError.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"

int main(int argc, char** argv)
{
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	return RUN_ALL_TESTS();
}
