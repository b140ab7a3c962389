#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/Function.h"

// Code that reads data from outside (files, messages, configuration, console) has to survive damaged and hostile data. To test a reader,
// add three lines to the MangledInputTest.cpp of its area:
//
//	TEST(MangledInput, StringTable)
//	{
//		ReadMangled(TEXT("Key,SourceString\nTitle,\"Menu\"\n"), [](const FString& text) { ... });
//	}
//
// The reader gets thousands of damaged versions of the sample, the same in every run. It may reject them or read what it can. The test
// fails, and shows the input, if the reader crashes, fails a check, hangs, or allocates far more memory than the input justifies.

/** `sample` should be valid and contain every element of the format. */
void ReadMangled(const TArray<uint8>& sample, TFunctionRef<void(const TArray<uint8>&)> read);
void ReadMangled(const FString& sample, TFunctionRef<void(const FString&)> read);

/** Returns the environment variable MANGLE_SEED, or 0. Each seed gives other damage: MANGLE_SEED=$RANDOM build/test/bin/CoreTests */
int32 GetMangleSeed();
