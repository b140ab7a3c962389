#pragma once

#include "HAL/CriticalSection.h"
#include "UObject/ReflectionTables.h"

class FProperty;
class UPackage;

/**
 * Turns the tables of generated code into descriptions of types.
 *
 * Types name each other in circles, so there are two steps: Begin makes an empty description that can be pointed to, parents
 * first; Finish fills all that were begun and only then shows them to other threads. Used by whoever holds the lock.
 */
class FTypeBuilder
{
public:
	static FCriticalSection& GetLock();

	static UClass* Begin(FReflectedClass& type);
	static UScriptStruct* Begin(FReflectedStruct& type);
	static UEnum* Begin(FReflectedEnum& type);
	/** For a member: its properties depend on those of the struct, which is therefore filled at once. */
	static UScriptStruct* BeginValue(FReflectedStruct& type);
	/** Does nothing while it is running already: then the outer call takes care of what was begun meanwhile. */
	static void Finish();

private:
	/** What was begun and is not shown yet. */
	struct FWork;
	static FWork& GetWork();

	template <typename Description, typename Table>
	static Description* Make(TReflected<Description, Table>& type);
	static UPackage* GetPackage(const char* name);

	static void Fill(FReflectedClass& type);
	static void Fill(FReflectedStruct& type);
	static void Fill(FReflectedEnum& type);
	static UFunction* MakeFunction(UClass* owner, const FFunctionTable& table, const FPropertyTable*& parameters);
	static void AddProperties(
		UStruct* owner, const FPropertyTable* properties, int32 count, void (*setBit)(void* memory, int32 bit) = nullptr);
};

/** Makes properties from their tables. */
struct FPropertyBuilder
{
	UStruct* Owner;
	void (*SetBit)(void* memory, int32 bit);

	/** Reads one property with its elements, and moves behind them. */
	FProperty* Build(const FPropertyTable*& table) const;

private:
	FProperty* Make(const FPropertyTable& table, const FPropertyTable*& next) const;
	/** The byte of a one-bit member, and its mask. */
	void FindBit(int32 bit, int32& outOffset, uint8& outMask) const;
};
