#pragma once

#include "Containers/Set.h"
#include "UObject/ObjectPtr.h"

class FArchive;
class UStruct;

/**
 * Receives the references that are not in reflected members. Used by the garbage collector, among others.
 *
 * The collector may set a reference to null or change it to another object. If other data depends on a reference, the caller has to check
 * afterwards whether the reference has changed.
 */
class ENGINE_API FReferenceCollector
{
public:
	FReferenceCollector() = default;
	FReferenceCollector(const FReferenceCollector&) = delete;
	virtual ~FReferenceCollector();

	template <typename T>
	void AddReferencedObject(T*& object, const UObject* referencer = nullptr)
	{
		if (object)
		{
			HandleObjectReference(reinterpret_cast<UObject*&>(const_cast<std::remove_const_t<T>*&>(object)));
		}
	}
	template <typename T>
	void AddReferencedObject(TObjectPtr<T>& object, const UObject* referencer = nullptr)
	{
		AddReferencedObject(reinterpret_cast<T*&>(object), referencer);
	}

	/** Adds the objects in an array or set, or the values of a map. */
	template <typename Container>
	void AddReferencedObjects(Container& objects, const UObject* referencer = nullptr)
	{
		for (auto& element : objects)
		{
			if constexpr (requires { element.Value; })
			{
				AddReferencedObject(element.Value, referencer);
			}
			else
			{
				AddReferencedObject(element, referencer);
			}
		}
	}

	/** Adds the elements of an array. `objects` must not be a local variable, because the array may be read later. */
	template <typename T>
	void AddReferencedArray(TArray<T*>& objects)
	{
		HandleReferenceArray(reinterpret_cast<TArray<UObject*>&>(objects));
	}

	using FReport = void (*)(void* holder, FReferenceCollector& collector);
	/** Calls `report` with `holder`. A collector may delay this call until `memory`, which `report` reads, is in the processor cache. */
	virtual void AddReferencesBehind(const void* memory, void* holder, FReport report) { report(holder, *this); }

	/** Keeps an object alive even if it is marked as garbage. For references that must never become null. */
	virtual void KeepObject(UObject* object) { AddReferencedObject(object); }

	/** Adds the references in the reflected members of a struct, and further references that the struct type reports. */
	void AddPropertyReferences(const UStruct* type, void* value);

	/** Returns an archive that reports the references in values that are not reflected. It neither loads nor saves. */
	FArchive& GetReferenceArchive();

protected:
	/** `object` is never null. */
	virtual void HandleObjectReference(UObject*& object) = 0;
	virtual void HandleReferenceArray(TArray<UObject*>& objects) { AddReferencedObjects(objects); }

private:
	FArchive* ReferenceArchive = nullptr;
};

/**
 * Finds the objects to which an object refers, in reflected properties and through AddReferencedObjects.
 *
 * Each referenced object is listed only once. May be used on any thread that may read the object.
 */
class ENGINE_API FReferenceFinder final : public FReferenceCollector
{
public:
	explicit FReferenceFinder(TArray<UObject*>& found) : Found(found) {}

	void FindReferences(UObject* object);

private:
	void HandleObjectReference(UObject*& object) override;

	TArray<UObject*>& Found;
	/** Contains the same objects as Found, for a faster search when there are many. */
	TSet<UObject*> Known;
};
