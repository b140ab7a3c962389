#pragma once

#include "Templates/Casts.h"
#include "Templates/TypeHash.h"
#include "UObject/ObjectPtr.h"

/** Reference to an object and to its native interface class. TScriptInterface has the same memory layout for every interface. */
class FScriptInterface
{
public:
	FScriptInterface() = default;
	FScriptInterface(UObject* object, void* interfaceClass) : Object(object), Interface(interfaceClass) {}

	UObject* GetObject() const { return Object; }
	/** Returns null if the object implements the interface only in content. */
	void* GetInterface() const { return Object ? Interface : nullptr; }
	void SetObject(UObject* object) { Object = object; }
	void SetInterface(void* interfaceClass) { Interface = interfaceClass; }

	/** Equal if both refer to the same object. */
	bool operator==(const FScriptInterface& other) const { return GetObject() == other.GetObject(); }
	friend uint32 GetTypeHash(const FScriptInterface& value) { return PointerHash(value.GetObject()); }

private:
	TObjectPtr<UObject> Object = nullptr;
	void* Interface = nullptr;
};

/** Reference to an object that implements an interface. An object that does not implement it is stored as null. */
template <typename I>
class TScriptInterface : public FScriptInterface
{
public:
	using InterfaceType = I;

	TScriptInterface() = default;
	TScriptInterface(TYPE_OF_NULLPTR) {}
	/** Finds the object through `_getUObject`, which every native interface class has. */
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
