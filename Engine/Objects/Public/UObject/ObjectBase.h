#pragma once

#include "Templates/Atomic.h"
#include "UObject/NameTypes.h"
#include "UObject/ObjectMacros.h"

/**
 * What the object table knows of every object: class, name, outer, flags and slot.
 *
 * Only UObject derives from it. All getters may be called from any thread while no collection runs.
 */
class ENGINE_API UObjectBase
{
public:
	UObjectBase(const UObjectBase&) = delete;
	UObjectBase& operator=(const UObjectBase&) = delete;

	/** The most derived class, content classes included, already while constructors run. */
	UClass* GetClass() const { return ClassPrivate; }
	UObject* GetOuter() const { return OuterPrivate; }
	FName GetFName() const { return NamePrivate; }
	/** Distinct per live object and steady during its life; given to a later object after the collection. */
	uint32 GetUniqueID() const { return uint32(SlotIndex); }

	EObjectFlags GetFlags() const { return EObjectFlags(ObjectFlags.Load(EMemoryOrder::Relaxed) & ~OwnFlags); }
	bool HasAnyFlags(EObjectFlags flags) const { return (GetFlags() & flags) != 0; }
	bool HasAllFlags(EObjectFlags flags) const { return (GetFlags() & flags) == flags; }
	void SetFlags(EObjectFlags flags) { ObjectFlags.FetchOr(flags & ~OwnFlags, EMemoryOrder::Relaxed); }
	void ClearFlags(EObjectFlags flags) { ObjectFlags.FetchAnd(~flags | OwnFlags, EMemoryOrder::Relaxed); }

protected:
	/** Takes class, outer, name and slot from the creation that is under way on this thread. */
	UObjectBase();
	virtual ~UObjectBase();

private:
	friend class FObjectTable;
	friend class FObjectFactory;
	friend class FObjectPlaces;
	friend bool IsValid(const UObjectBase* object);

	/** Mirrors the garbage and unreachable marks of the object table, so that IsValid reads one word. */
	static constexpr uint32 DeadFlag = 1u << 31;
	/** Whether the last collection reached it: FObjectPlaces knows which value says so. */
	static constexpr uint32 ReachedFlag = 1u << 30;
	static constexpr uint32 OwnFlags = DeadFlag | ReachedFlag;

	UClass* ClassPrivate;
	TAtomic<uint32> ObjectFlags;
	int32 SlotIndex;
	FName NamePrivate;
	UObject* OuterPrivate;
};

/** False for null, for anything marked as garbage and for anything a collection found unreachable. From any thread. */
inline bool IsValid(const UObjectBase* object)
{
	return object && !(object->ObjectFlags.Load(EMemoryOrder::Relaxed) & UObjectBase::DeadFlag);
}
