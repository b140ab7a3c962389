#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/Function.h"

// Whatever reads data from outside (files, messages, configuration, console) must survive damaged and hostile data. A reader joins
// in three lines, in the MangledInputTest.cpp of its area:
//
//	TEST(MangledInput, StringTable)
//	{
//		ReadMangled(TEXT("Key,SourceString\nTitle,\"Menu\"\n"), [](const FString& text) { ... });
//	}
//
// The reader gets thousands of damaged forms of the sample, the same in every run. It may refuse them or make the best of them. The
// test fails, and shows the input, when the reader crashes, fails a check, hangs, or claims far more memory than the input justifies.

/** `sample` should be valid and hold a bit of everything that the format knows. */
void ReadMangled(const TArray<uint8>& sample, TFunctionRef<void(const TArray<uint8>&)> read);
void ReadMangled(const FString& sample, TFunctionRef<void(const FString&)> read);

/** A number from the environment, else 0. A long run finds something new with each: MANGLE_SEED=$RANDOM build/test/bin/CoreTests */
int32 GetMangleSeed();
