#pragma once

#include "Templates/Casts.h"
#include "Templates/TypeHash.h"
#include "UObject/ObjectPtr.h"

/**
 * Reference to an object that implements an interface. Stores the object and a pointer to its native interface class. All TScriptInterface
 * types have the same memory layout.
 */
class FScriptInterface
{
public:
	FScriptInterface() = default;
	FScriptInterface(UObject* object, void* interfaceClass) : Object(object), Interface(interfaceClass) {}

	UObject* GetObject() const { return Object; }
	/** Returns the address of the native interface class inside the object. Null if only a Blueprint implements the interface. */
	void* GetInterface() const { return Object ? Interface : nullptr; }
	void SetObject(UObject* object) { Object = object; }
	void SetInterface(void* interfaceClass) { Interface = interfaceClass; }

	bool operator==(const FScriptInterface& other) const { return GetObject() == other.GetObject(); }
	friend uint32 GetTypeHash(const FScriptInterface& value) { return PointerHash(value.GetObject()); }

private:
	TObjectPtr<UObject> Object = nullptr;
	void* Interface = nullptr;
};

/** Reference to an object that implements interface I. If an object without this interface is assigned, the reference is null. */
template <typename I>
class TScriptInterface : public FScriptInterface
{
public:
	using InterfaceType = I;

	TScriptInterface() = default;
	TScriptInterface(TYPE_OF_NULLPTR) {}
	/** Creates a reference from a pointer to the native interface. `_getUObject` returns the object. */
	TScriptInterface(I* native) : FScriptInterface(native ? native->_getUObject() : nullptr, native) {}
	template <typename T>
	requires std::is_base_of_v<UObject, T> TScriptInterface(T* object)
	{
		if (object && object->GetClass()->ImplementsInterface(I::UClassType::StaticClass()))
		{
			SetObject(object);
			SetInterface(Cast<I>(static_cast<UObject*>(object)));
		}
	}
	template <typename T>
	TScriptInterface(const TObjectPtr<T>& object) : TScriptInterface(object.Get())
	{
	}

	I* GetInterface() const { return static_cast<I*>(FScriptInterface::GetInterface()); }
	I* operator->() const { return GetInterface(); }
	I& operator*() const { return *GetInterface(); }
	explicit operator bool() const { return GetInterface() != nullptr; }
};
