#pragma once

#include "Templates/Casts.h"
#include "Templates/TypeHash.h"
#include "UObject/ObjectPtr.h"

/** An object and its native half of an interface. Whichever interface it is for, this is how it lies in memory. */
class FScriptInterface
{
public:
	FScriptInterface() = default;
	FScriptInterface(UObject* object, void* interfaceClass) : Object(object), Interface(interfaceClass) {}

	UObject* GetObject() const { return Object; }
	/** Null for an object that implements the interface in content only. */
	void* GetInterface() const { return Object ? Interface : nullptr; }
	void SetObject(UObject* object) { Object = object; }
	void SetInterface(void* interfaceClass) { Interface = interfaceClass; }

	/** Two references to one object are equal. */
	bool operator==(const FScriptInterface& other) const { return GetObject() == other.GetObject(); }
	friend uint32 GetTypeHash(const FScriptInterface& value) { return PointerHash(value.GetObject()); }

private:
	TObjectPtr<UObject> Object = nullptr;
	void* Interface = nullptr;
};

/** A reference to an object that has an interface; null for one that does not. Saved, replicated and traced as its object. */
template <typename I>
class TScriptInterface : public FScriptInterface
{
public:
	using InterfaceType = I;

	TScriptInterface() = default;
	TScriptInterface(TYPE_OF_NULLPTR) {}
	/** From the native half, which knows its object. */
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
