#include "FatalError.h"

int main(int argc, char** argv)
{
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	return RUN_ALL_TESTS();
}
