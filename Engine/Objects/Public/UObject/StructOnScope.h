#pragma once

#include "Templates/Casts.h"
#include "UObject/Class.h"
#include "UObject/Package.h"
#include "UObject/WeakObjectPtrTemplates.h"

/**
 * Value of a struct type that is known only at run time, or a block with the parameters of a function. The value is default-constructed,
 * and destroyed together with this object.
 */
class ENGINE_API FStructOnScope
{
public:
	FStructOnScope() = default;
	explicit FStructOnScope(const UStruct* type);
	/** Refers to a value in memory that the caller owns. This value is not destroyed. */
	FStructOnScope(const UStruct* type, uint8* memory);
	FStructOnScope(FStructOnScope&& other);
	FStructOnScope& operator=(FStructOnScope&& other);
	FStructOnScope(const FStructOnScope&) = delete;
	FStructOnScope& operator=(const FStructOnScope&) = delete;
	virtual ~FStructOnScope();

	/** Returns the type of the value. Null if there is no value, or if the type no longer exists. */
	const UStruct* GetStruct() const { return Struct.Get(); }
	uint8* GetStructMemory() { return Memory; }
	const uint8* GetStructMemory() const { return Memory; }
	bool IsValid() const { return Memory && Struct.IsValid(); }

	UPackage* GetPackage() const { return Package.Get(); }

	/** Destroys the value and resets the type. */
	virtual void Destroy();
	void Initialize(const UStruct* type);

protected:
	TWeakObjectPtr<const UStruct> Struct;
	TWeakObjectPtr<UPackage> Package;
	uint8* Memory = nullptr;
	bool bOwnsMemory = false;
};

/** Part of TStructOnScope that does not depend on its template parameter. */
class ENGINE_API FStructValue
{
public:
	FStructValue() = default;
	FStructValue(const FStructValue& other) { *this = other; }
	FStructValue(FStructValue&& other) { *this = static_cast<FStructValue&&>(other); }
	FStructValue& operator=(const FStructValue& other);
	FStructValue& operator=(FStructValue&& other);
	~FStructValue() { Reset(); }

	/** Returns null if there is no value. */
	const UScriptStruct* GetStruct() const { return Struct; }
	void* GetMemory() const { return Memory; }
	bool IsValid() const { return Memory != nullptr; }
	void Reset();
	/** Creates a default value of this type, or a copy of `source`. */
	void Initialize(const UScriptStruct* type, const void* source = nullptr);

	/** Return the value if its type is `type` or derived from it. Otherwise, CastTo returns null, and CastToChecked is fatal. */
	void* CastTo(const UScriptStruct* type) const;
	void* CastToChecked(const UScriptStruct* type) const;

private:
	const UScriptStruct* Struct = nullptr;
	void* Memory = nullptr;
};

/** Owns a value of a struct type that derives from Base. Copying this object also copies the value. */
template <typename Base>
class TStructOnScope
{
public:
	TStructOnScope() = default;
	template <typename T>
	requires std::is_base_of_v<Base, std::remove_cvref_t<T>>
	explicit TStructOnScope(const T& source) { Value.Initialize(StaticStruct<std::remove_cvref_t<T>>(), &source); }

	bool IsValid() const { return Value.IsValid(); }
	explicit operator bool() const { return IsValid(); }
	const UScriptStruct* GetStruct() const { return Value.GetStruct(); }
	uint8* GetStructMemory() const { return static_cast<uint8*>(Value.GetMemory()); }
	void Reset() { Value.Reset(); }

	/** Creates a value of type T. InitializeFromStruct does the same for a type that is known only at run time. */
	template <typename T>
	T& InitializeAs(const T& source = T())
	{
		static_assert(std::is_base_of_v<Base, T>);
		Value.Initialize(StaticStruct<T>(), &source);
		return *static_cast<T*>(Value.GetMemory());
	}
	void InitializeFromStruct(const UScriptStruct* type, const void* source = nullptr)
	{
		check(type && type->IsChildOf(StaticStruct<Base>()));
		Value.Initialize(type, source);
	}

	Base* Get() const { return static_cast<Base*>(Value.GetMemory()); }
	Base* operator->() const { return Get(); }
	Base& operator*() const { return *Get(); }

	/** Returns the value, or null if it is not of type T. */
	template <typename T>
	T* Cast() const
	{
		return static_cast<T*>(Value.CastTo(StaticStruct<T>()));
	}
	/** Fatal if there is no value, or if it is not of type T. */
	template <typename T>
	T* CastChecked() const
	{
		return static_cast<T*>(Value.CastToChecked(StaticStruct<T>()));
	}

private:
	FStructValue Value;
};
