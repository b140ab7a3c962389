#pragma once

#include "Templates/Atomic.h"
#include "UObject/NameTypes.h"
#include "UObject/ObjectMacros.h"

/**
 * Data that every object needs: class, name, outer, flags and the slot in the object table.
 *
 * Only UObject derives from this class. Any thread may call the getters while no garbage collection runs.
 */
class ENGINE_API UObjectBase
{
public:
	UObjectBase(const UObjectBase&) = delete;
	UObjectBase& operator=(const UObjectBase&) = delete;

	/** Returns the object's most derived class, also while its constructors run. */
	UClass* GetClass() const { return ClassPrivate; }
	UObject* GetOuter() const { return OuterPrivate; }
	FName GetFName() const { return NamePrivate; }
	/** Number that no other object in memory has. After a garbage collection, a new object can get the number of a freed one. */
	uint32 GetUniqueID() const { return uint32(SlotIndex); }

	EObjectFlags GetFlags() const { return EObjectFlags(ObjectFlags.Load(EMemoryOrder::Relaxed) & ~OwnFlags); }
	bool HasAnyFlags(EObjectFlags flags) const { return (GetFlags() & flags) != 0; }
	bool HasAllFlags(EObjectFlags flags) const { return (GetFlags() & flags) == flags; }
	void SetFlags(EObjectFlags flags) { ObjectFlags.FetchOr(flags & ~OwnFlags, EMemoryOrder::Relaxed); }
	void ClearFlags(EObjectFlags flags) { ObjectFlags.FetchAnd(~flags | OwnFlags, EMemoryOrder::Relaxed); }

protected:
	/** Takes class, outer, name and flags from FObjectFactory, and adds the object to the object table. */
	UObjectBase();
	virtual ~UObjectBase();

private:
	friend class FObjectTable;
	friend class FObjectFactory;
	friend class FObjectPlaces;
	friend bool IsValid(const UObjectBase* object);

	/** Set if the object is garbage or unreachable. IsValid reads this flag, because that is faster than the object table. */
	static constexpr uint32 DeadFlag = 1u << 31;
	/**
	 * The last garbage collection has reached the object if this flag equals FObjectPlaces::Reached. Each collection inverts that value.
	 */
	static constexpr uint32 ReachedFlag = 1u << 30;
	static constexpr uint32 OwnFlags = DeadFlag | ReachedFlag;

	UClass* ClassPrivate;
	TAtomic<uint32> ObjectFlags;
	int32 SlotIndex;
	FName NamePrivate;
	UObject* OuterPrivate;
};

/** Returns false for null, garbage and unreachable objects. Any thread. */
inline bool IsValid(const UObjectBase* object)
{
	return object && !(object->ObjectFlags.Load(EMemoryOrder::Relaxed) & UObjectBase::DeadFlag);
}
