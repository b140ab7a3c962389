#pragma once

#include "HAL/CriticalSection.h"
#include "UObject/ReflectionTables.h"

class FProperty;
class UPackage;

/**
 * Creates the descriptions of types (UClass, UScriptStruct and UEnum) from the tables in generated code.
 *
 * Types can refer to each other, so there are two steps. Begin creates an empty description to which others can refer. Descriptions of
 * parents are created first. Finish fills all descriptions, and then makes them available to other threads. The caller has to lock
 * GetLock().
 */
class FTypeBuilder
{
public:
	static FCriticalSection& GetLock();

	static UClass* Begin(FReflectedClass& type);
	static UScriptStruct* Begin(FReflectedStruct& type);
	static UEnum* Begin(FReflectedEnum& type);
	/** Describes a struct that is a member of another type. Completed immediately, because the other type's layout depends on it. */
	static UScriptStruct* BeginValue(FReflectedStruct& type);
	/** Completes all descriptions that Begin has created. Nested calls do nothing, because the outer call handles the new descriptions. */
	static void Finish();

private:
	/** New UClass, UScriptStruct and UEnum objects that are not available to other threads yet. */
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

/** Creates properties from the tables in generated code. */
struct FPropertyBuilder
{
	UStruct* Owner;
	void (*SetBit)(void* memory, int32 bit);

	/** Creates a property, including the properties for the elements of a container. Moves `table` to the next property. */
	FProperty* Build(const FPropertyTable*& table) const;

private:
	FProperty* Make(const FPropertyTable& table, const FPropertyTable*& next) const;
	/** Finds the byte that contains a bit field, and the mask of the bit field in this byte. */
	void FindBit(int32 bit, int32& outOffset, uint8& outMask) const;
};
