#pragma once

#include "HAL/CriticalSection.h"
#include "UObject/ReflectionTables.h"

class FProperty;
class UPackage;

/**
 * Builds descriptions of types from the tables of generated code.
 *
 * Types refer to each other in circles, so there are two steps. Begin creates an empty description to which others can refer.
 * Descriptions of parents are created first. Finish fills all descriptions, and only then makes them visible to other threads.
 * The caller has to hold the lock.
 */
class FTypeBuilder
{
public:
	static FCriticalSection& GetLock();

	static UClass* Begin(FReflectedClass& type);
	static UScriptStruct* Begin(FReflectedStruct& type);
	static UEnum* Begin(FReflectedEnum& type);
	/** For a struct that is a member of another type. Filled immediately, because the other type depends on its properties. */
	static UScriptStruct* BeginValue(FReflectedStruct& type);
	/** Does nothing if it is already running. The outer call then handles the types that were begun meanwhile. */
	static void Finish();

private:
	/** Types that were begun, but are not visible to other threads yet. */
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

/** Creates properties from their tables. */
struct FPropertyBuilder
{
	UStruct* Owner;
	void (*SetBit)(void* memory, int32 bit);

	/** Reads one property with its elements, and moves `table` behind them. */
	FProperty* Build(const FPropertyTable*& table) const;

private:
	FProperty* Make(const FPropertyTable& table, const FPropertyTable*& next) const;
	/** Finds the byte of a bit field, and its mask. */
	void FindBit(int32 bit, int32& outOffset, uint8& outMask) const;
};
