#pragma once

#include "Containers/Set.h"
#include "UObject/ObjectPtr.h"

class FArchive;
class UStruct;

/**
 * Is told of references that reflected members do not show.
 *
 * It may null a reference, or put another object in its place: whoever keeps something beside the reference looks again.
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

	/** Arrays and sets of pointers, and the values of maps. */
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

	/** The same for an array that stays where it is while the objects are asked: it may be looked at a little later. */
	template <typename T>
	void AddReferencedArray(TArray<T*>& objects)
	{
		HandleReferenceArray(reinterpret_cast<TArray<UObject*>&>(objects));
	}

	/** For references that lie in memory behind a pointer: that is fetched before the function is called, a little later. */
	using FReport = void (*)(void* holder, FReferenceCollector& collector);
	virtual void AddReferencesBehind(const void* memory, void* holder, FReport report) { report(holder, *this); }

	/** Keeps an object that its user cannot do without, even when it is marked as garbage. */
	virtual void KeepObject(UObject* object) { AddReferencedObject(object); }

	/** The references in the reflected members of a struct's value, and those that its type reports itself. */
	void AddPropertyReferences(const UStruct* type, void* value);

	/** Neither loading nor saving: a value reports its references by serialising itself to this. */
	FArchive& GetReferenceArchive();

protected:
	/** Never null when called. */
	virtual void HandleObjectReference(UObject*& object) = 0;
	virtual void HandleReferenceArray(TArray<UObject*>& objects) { AddReferencedObjects(objects); }

private:
	FArchive* ReferenceArchive = nullptr;
};

/**
 * Lists what one object refers to: its reflected properties in the order of the property walk, then what its class reports.
 *
 * Each object is listed once, where it is met first. Any thread that may read the object.
 */
class ENGINE_API FReferenceFinder final : public FReferenceCollector
{
public:
	explicit FReferenceFinder(TArray<UObject*>& found) : Found(found) {}

	void FindReferences(UObject* object);

private:
	void HandleObjectReference(UObject*& object) override;

	TArray<UObject*>& Found;
	/** The same as in the list, once that is long: some objects refer to all others of a kind. */
	TSet<UObject*> Known;
};
