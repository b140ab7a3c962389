#include "FatalError.h"
#include "UObject/Class.h"

int main(int argc, char** argv)
{
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	ProcessNewlyLoadedUObjects();
	return RUN_ALL_TESTS();
}
