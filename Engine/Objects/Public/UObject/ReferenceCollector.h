#pragma once

#include "Containers/Set.h"
#include "UObject/ObjectPtr.h"

class FArchive;
class UStruct;

/**
 * Receives the references that are not in reflected members.
 *
 * The collector may set a reference to null or replace its object. If a caller stores other data together with a reference, it
 * has to check afterwards whether the reference has changed.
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

	/** Adds the elements of an array. The collector may read them a little later, so the array has to keep its address. */
	template <typename T>
	void AddReferencedArray(TArray<T*>& objects)
	{
		HandleReferenceArray(reinterpret_cast<TArray<UObject*>&>(objects));
	}

	/** Reports references behind a pointer. The collector may load that memory into the cache first, and call `report` a little later. */
	using FReport = void (*)(void* holder, FReferenceCollector& collector);
	virtual void AddReferencesBehind(const void* memory, void* holder, FReport report) { report(holder, *this); }

	/** Keeps an object alive even if it is marked as garbage. For references that must never become null. */
	virtual void KeepObject(UObject* object) { AddReferencedObject(object); }

	/** Adds the references in the reflected members of a struct, and those that the type reports itself. */
	void AddPropertyReferences(const UStruct* type, void* value);

	/** Returns an archive that neither loads nor saves. A value reports its references by serializing itself to this archive. */
	FArchive& GetReferenceArchive();

protected:
	/** `object` is never null. */
	virtual void HandleObjectReference(UObject*& object) = 0;
	virtual void HandleReferenceArray(TArray<UObject*>& objects) { AddReferencedObjects(objects); }

private:
	FArchive* ReferenceArchive = nullptr;
};

/**
 * Lists the references of one object: first those in its reflected properties, in the order of iteration, then those that its
 * class reports.
 *
 * Each object is listed once, at its first occurrence. May be used on any thread that may read the object.
 */
class ENGINE_API FReferenceFinder final : public FReferenceCollector
{
public:
	explicit FReferenceFinder(TArray<UObject*>& found) : Found(found) {}

	void FindReferences(UObject* object);

private:
	void HandleObjectReference(UObject*& object) override;

	TArray<UObject*>& Found;
	/** Same objects as in Found, used once that list is long. Some objects refer to all others of a type. */
	TSet<UObject*> Known;
};
