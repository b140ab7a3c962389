#pragma once

// Properties describe the members of structs and classes and the parameters of functions. They contain operations for values in raw memory.

#include "Internationalization/Text.h"
#include "UObject/Class.h"

class FArchive;
class FArrayProperty;
class FScriptArray;
class FStructuredArchiveSlot;
class UPackageMap;
struct FContainerOps;
struct FPropertyTable;

/** One bit for each type of property and for each group of types, so that CastField needs only one test. */
enum class EPropertyKinds : uint64
{
	None = 0,
	Bool = 1ull << 0,
	Int8 = 1ull << 1,
	Int16 = 1ull << 2,
	Int = 1ull << 3,
	Int64 = 1ull << 4,
	Byte = 1ull << 5,
	UInt16 = 1ull << 6,
	UInt32 = 1ull << 7,
	UInt64 = 1ull << 8,
	Float = 1ull << 9,
	Double = 1ull << 10,
	Numeric = 1ull << 11,
	Enum = 1ull << 12,
	Name = 1ull << 13,
	Str = 1ull << 14,
	Text = 1ull << 15,
	Struct = 1ull << 16,
	ObjectBase = 1ull << 17,
	Object = 1ull << 18,
	Class = 1ull << 19,
	SoftObject = 1ull << 20,
	SoftClass = 1ull << 21,
	WeakObject = 1ull << 22,
	Interface = 1ull << 23,
	Array = 1ull << 24,
	Map = 1ull << 25,
	Set = 1ull << 26,
	Delegate = 1ull << 27,
	MulticastDelegate = 1ull << 28,
	Property = 1ull << 29,
};
ENUM_CLASS_FLAGS(EPropertyKinds)

/** Kind of a property. Its name appears in saved data and log lines, for example "ObjectProperty". */
class FFieldClass
{
public:
	constexpr FFieldClass(const TCHAR* name, EPropertyKinds kinds) : Name(name), Kinds(kinds) {}

	FString GetName() const { return FString(Name); }
	FName GetFName() const { return FName(Name); }
	bool IsChildOf(const FFieldClass* parent) const { return EnumHasAllFlags(Kinds, parent->Kinds); }

private:
	const TCHAR* Name;
	EPropertyKinds Kinds;
};

// clang-format off
#define DECLARE_PROPERTY_KIND(Type, Super, TypeName, Kind) \
public: \
	static constexpr EPropertyKinds StaticKinds = Super::StaticKinds | Kind; \
	static const FFieldClass* StaticClass() \
	{ \
		static constexpr FFieldClass Class(TEXT(TypeName), StaticKinds); \
		return &Class; \
	} \
	const FFieldClass* GetClass() const override { return StaticClass(); }

#define DECLARE_NUMERIC_PROPERTY(Type, T, TypeName, Kind) \
	class ENGINE_API Type final : public TNumericProperty<T> \
	{ \
		DECLARE_PROPERTY_KIND(Type, FNumericProperty, TypeName, Kind) \
	public: \
		Type() : TNumericProperty<T>(StaticKinds) {} \
	};

#define PROPERTY_OPERATIONS \
	void InitializeValue(void* value) const override; \
	void DestroyValue(void* value) const override; \
	void CopySingleValue(void* target, const void* source) const override; \
	bool Identical(const void* a, const void* b, uint32 portFlags = 0) const override; \
	void SerializeItem(FArchive& ar, void* value, const void* defaults = nullptr) const override;

#define PROPERTY_TEXT \
	FString GetCPPType() const override; \
	void ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const override; \
	const TCHAR* ImportTextItem(const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const override;

#define OBJECT_PROPERTY \
	PROPERTY_OPERATIONS \
	FString GetCPPType() const override; \
	uint32 GetValueTypeHash(const void* value) const override; \
	UObject* GetObjectPropertyValue(const void* value) const override; \
	void StoreObject(void* value, UObject* object) const override;
// clang-format on

/**
 * Describes a member of a type, an element of a container, or a parameter of a function. Constant once created. Functions that end in Value
 * or Item handle a single element. For a fixed array `T m[N]`, ArrayDim is N, and the caller iterates over the elements.
 */
class ENGINE_API FProperty
{
public:
	static constexpr EPropertyKinds StaticKinds = EPropertyKinds::Property;
	static const FFieldClass* StaticClass();

	int32 ArrayDim = 1;
	/** In bytes. */
	int32 ElementSize = 0;
	EPropertyFlags PropertyFlags = CPF_None;
	/** Name of the function that is called after a replicated value has changed. None if there is no such function. */
	FName RepNotifyFunc;
	/** Index among the replicated members. Valid after UClass::SetUpRuntimeReplicationData was called for the owner. */
	uint16 RepIndex = 0;
	/** The next property of the same owner. */
	FProperty* Next = nullptr;

	FProperty(const FProperty&) = delete;
	FProperty& operator=(const FProperty&) = delete;
	virtual ~FProperty() = default;

	virtual const FFieldClass* GetClass() const = 0;
	template <typename T>
	bool IsA() const
	{
		return EnumHasAllFlags(Kinds, T::StaticKinds);
	}

	FName GetFName() const { return Name; }
	FString GetName() const { return Name.ToString(); }
	/** Returns the name with upper and lower case as in the source code. In GetName(), the case can differ. */
	FString GetAuthoredName() const;
	/** Returns a path such as "/Script/Varnholt.QPBuildable:mRecipe". */
	FString GetPathName() const;
	/** Returns the type name, a blank and the path. */
	FString GetFullName() const;
	virtual FString GetCPPType() const = 0;

	/** Returns the class, struct or function that declares this property. */
	UStruct* GetOwnerStruct() const { return Owner; }
	/** Returns the class that contains this property. Null for members of structs. */
	UClass* GetOwnerClass() const;

	bool HasAnyPropertyFlags(uint64 flags) const { return (PropertyFlags & flags) != 0; }
	bool HasAllPropertyFlags(uint64 flags) const { return (PropertyFlags & flags) == flags; }

	int32 GetSize() const { return ArrayDim * ElementSize; }
	int32 GetElementSize() const { return ElementSize; }
	int32 GetMinAlignment() const { return Alignment; }
	int32 GetOffset_ForInternal() const { return Offset; }

	/** Returns the value's address inside an object, struct or parameter block. `arrayIndex` selects the element of a C array. */
	template <typename T = void>
	T* ContainerPtrToValuePtr(void* container, int32 arrayIndex = 0) const
	{
		return reinterpret_cast<T*>(static_cast<uint8*>(container) + Offset + arrayIndex * ElementSize);
	}
	template <typename T = void>
	const T* ContainerPtrToValuePtr(const void* container, int32 arrayIndex = 0) const
	{
		return reinterpret_cast<const T*>(static_cast<const uint8*>(container) + Offset + arrayIndex * ElementSize);
	}

	/** Returns true if values can be copied from one property to the other. */
	virtual bool SameType(const FProperty* other) const;

	// Operations on a single value (one element if the property is a C array)
	virtual void InitializeValue(void* value) const = 0;
	virtual void DestroyValue(void* value) const = 0;
	virtual void CopySingleValue(void* target, const void* source) const = 0;
	virtual bool Identical(const void* a, const void* b, uint32 portFlags = 0) const = 0;
	/** Fatal for types without a hash. See CPF_HasGetValueTypeHash. */
	virtual uint32 GetValueTypeHash(const void* value) const;
	/** Resets the value to zero, empty or null. */
	void ClearValue(void* value) const;

	// Operations on the whole property, including all elements of a C array
	void InitializeValue_InContainer(void* container) const;
	void DestroyValue_InContainer(void* container) const;
	void CopyCompleteValue(void* target, const void* source) const;
	void CopyCompleteValue_InContainer(void* target, const void* source) const;
	/** Returns true if the property has the same value in both containers. If a container is null, its value counts as zero or empty. */
	bool Identical_InContainer(const void* a, const void* b, int32 arrayIndex = 0, uint32 portFlags = 0) const;

	/** Serializes only the value, not the property's name. With `defaults`, structs write only members that differ from it. */
	virtual void SerializeItem(FArchive& ar, void* value, const void* defaults = nullptr) const = 0;
	/** Serializes the value in its network format. Returns false if a struct reports that this failed. */
	virtual bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const;

	/** Appends the value as text. If `defaults` is given, structs leave out the members whose values are the same in `defaults`. */
	virtual void ExportTextItem(
		FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const = 0;
	/** Parses a text from ExportTextItem and returns the position after it. After an error, returns null and keeps the value. */
	const TCHAR* ImportText(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors = nullptr) const;

protected:
	friend class FPropertyText;
	friend struct FPropertyBuilder;
	explicit FProperty(EPropertyKinds kinds) : Kinds(kinds) {}
	virtual const TCHAR* ImportTextItem(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const = 0;

	const EPropertyKinds Kinds;
	int32 Offset = 0;
	int32 Alignment = 1;
	FName Name;
	UStruct* Owner = nullptr;
	const char* AuthoredName = nullptr;
};

template <typename T>
T* CastField(FProperty* property)
{
	return property && property->IsA<T>() ? static_cast<T*>(property) : nullptr;
}

template <typename T>
const T* CastField(const FProperty* property)
{
	return property && property->IsA<T>() ? static_cast<const T*>(property) : nullptr;
}

template <typename T>
T* CastFieldChecked(FProperty* property)
{
	T* const result = CastField<T>(property);
	check(result);
	return result;
}

/** Property for a number of any size. A byte can also contain the value of an unscoped enum. */
class ENGINE_API FNumericProperty : public FProperty
{
public:
	static constexpr EPropertyKinds StaticKinds = FProperty::StaticKinds | EPropertyKinds::Numeric;

	virtual bool IsFloatingPoint() const = 0;
	bool IsInteger() const { return !IsFloatingPoint(); }
	/** Returns the enum to which the values belong. Null for plain numbers. Only byte properties can have an enum. */
	virtual UEnum* GetIntPropertyEnum() const { return nullptr; }
	bool IsEnum() const { return GetIntPropertyEnum() != nullptr; }

	virtual void SetIntPropertyValue(void* value, int64 number) const = 0;
	virtual int64 GetSignedIntPropertyValue(const void* value) const = 0;
	virtual uint64 GetUnsignedIntPropertyValue(const void* value) const = 0;
	virtual void SetFloatingPointPropertyValue(void* value, double number) const = 0;
	virtual double GetFloatingPointPropertyValue(const void* value) const = 0;
	/** Parses a number. If the text is not a number, sets the value to 0. */
	virtual void SetNumericPropertyValueFromString(void* value, const TCHAR* text) const = 0;

protected:
	using FProperty::FProperty;
};

/** Base class of properties whose values always have the C++ type T. Accesses the values through their addresses. */
template <typename T, typename Super>
class TTypedProperty : public Super
{
public:
	using TCppType = T;

	static T* GetPropertyValuePtr(void* value) { return static_cast<T*>(value); }
	static const T& GetPropertyValue(const void* value) { return *static_cast<const T*>(value); }
	static void SetPropertyValue(void* value, const T& source) { *static_cast<T*>(value) = source; }
	const T& GetPropertyValue_InContainer(const void* container, int32 arrayIndex = 0) const
	{
		return *this->template ContainerPtrToValuePtr<T>(container, arrayIndex);
	}
	void SetPropertyValue_InContainer(void* container, const T& source, int32 arrayIndex = 0) const
	{
		*this->template ContainerPtrToValuePtr<T>(container, arrayIndex) = source;
	}

	void InitializeValue(void* value) const override;
	void DestroyValue(void* value) const override;
	void CopySingleValue(void* target, const void* source) const override;
	bool Identical(const void* a, const void* b, uint32 portFlags = 0) const override;
	uint32 GetValueTypeHash(const void* value) const override;
	void SerializeItem(FArchive& ar, void* value, const void* defaults = nullptr) const override;

protected:
	explicit TTypedProperty(EPropertyKinds kinds);
};

template <typename T>
class TNumericProperty : public TTypedProperty<T, FNumericProperty>
{
public:
	bool IsFloatingPoint() const override { return std::is_floating_point_v<T>; }
	void SetIntPropertyValue(void* value, int64 number) const override;
	int64 GetSignedIntPropertyValue(const void* value) const override;
	uint64 GetUnsignedIntPropertyValue(const void* value) const override;
	void SetFloatingPointPropertyValue(void* value, double number) const override;
	double GetFloatingPointPropertyValue(const void* value) const override;
	void SetNumericPropertyValueFromString(void* value, const TCHAR* text) const override;
	FString GetCPPType() const override;
	void ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const override;

protected:
	using TTypedProperty<T, FNumericProperty>::TTypedProperty;
	const TCHAR* ImportTextItem(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const override;
};

DECLARE_NUMERIC_PROPERTY(FInt8Property, int8, "Int8Property", EPropertyKinds::Int8)
DECLARE_NUMERIC_PROPERTY(FInt16Property, int16, "Int16Property", EPropertyKinds::Int16)
DECLARE_NUMERIC_PROPERTY(FIntProperty, int32, "IntProperty", EPropertyKinds::Int)
DECLARE_NUMERIC_PROPERTY(FInt64Property, int64, "Int64Property", EPropertyKinds::Int64)
DECLARE_NUMERIC_PROPERTY(FUInt16Property, uint16, "UInt16Property", EPropertyKinds::UInt16)
DECLARE_NUMERIC_PROPERTY(FUInt32Property, uint32, "UInt32Property", EPropertyKinds::UInt32)
DECLARE_NUMERIC_PROPERTY(FUInt64Property, uint64, "UInt64Property", EPropertyKinds::UInt64)
DECLARE_NUMERIC_PROPERTY(FFloatProperty, float, "FloatProperty", EPropertyKinds::Float)
DECLARE_NUMERIC_PROPERTY(FDoubleProperty, double, "DoubleProperty", EPropertyKinds::Double)

/** Property for a uint8, or for an unscoped enum in a TEnumAsByte. */
class ENGINE_API FByteProperty final : public TNumericProperty<uint8>
{
	DECLARE_PROPERTY_KIND(FByteProperty, FNumericProperty, "ByteProperty", EPropertyKinds::Byte)
public:
	UEnum* Enum = nullptr;

	FByteProperty() : TNumericProperty<uint8>(StaticKinds) {}
	UEnum* GetIntPropertyEnum() const override { return Enum; }
	FString GetCPPType() const override;
	void ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const override;

protected:
	const TCHAR* ImportTextItem(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const override;
};

/** Property for a bool or a one-bit field. Does not change the other bits of the byte. */
class ENGINE_API FBoolProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FBoolProperty, FProperty, "BoolProperty", EPropertyKinds::Bool)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	/** Mask of the bits that the value uses in its byte. 0xFF for a separate bool. */
	uint8 FieldMask = 0xFF;

	FBoolProperty();
	bool IsNativeBool() const { return FieldMask == 0xFF; }
	bool GetPropertyValue(const void* value) const { return (*static_cast<const uint8*>(value) & FieldMask) != 0; }
	void SetPropertyValue(void* value, bool on) const;
	bool GetPropertyValue_InContainer(const void* container, int32 arrayIndex = 0) const
	{
		return GetPropertyValue(ContainerPtrToValuePtr<void>(container, arrayIndex));
	}
	void SetPropertyValue_InContainer(void* container, bool on, int32 arrayIndex = 0) const
	{
		SetPropertyValue(ContainerPtrToValuePtr<void>(container, arrayIndex), on);
	}
	uint32 GetValueTypeHash(const void* value) const override { return GetPropertyValue(value); }
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const override;
};

/** Property for a scoped enum. */
class ENGINE_API FEnumProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FEnumProperty, FProperty, "EnumProperty", EPropertyKinds::Enum)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FEnumProperty(UEnum* type, FNumericProperty* underlying);
	~FEnumProperty() override;
	UEnum* GetEnum() const { return Enum; }
	/** Returns the property that reads and writes the value as a number. */
	FNumericProperty* GetUnderlyingProperty() const { return Underlying; }
	bool SameType(const FProperty* other) const override;
	uint32 GetValueTypeHash(const void* value) const override { return Underlying->GetValueTypeHash(value); }

private:
	UEnum* Enum;
	FNumericProperty* Underlying;
};

class ENGINE_API FNameProperty final : public TTypedProperty<FName, FProperty>
{
	DECLARE_PROPERTY_KIND(FNameProperty, FProperty, "NameProperty", EPropertyKinds::Name)
	PROPERTY_TEXT
	FNameProperty() : TTypedProperty(StaticKinds) {}
};

class ENGINE_API FStrProperty final : public TTypedProperty<FString, FProperty>
{
	DECLARE_PROPERTY_KIND(FStrProperty, FProperty, "StrProperty", EPropertyKinds::Str)
	PROPERTY_TEXT
	FStrProperty() : TTypedProperty(StaticKinds) {}
};

class ENGINE_API FTextProperty final : public TTypedProperty<FText, FProperty>
{
	DECLARE_PROPERTY_KIND(FTextProperty, FProperty, "TextProperty", EPropertyKinds::Text)
	PROPERTY_TEXT
	FTextProperty() : TTypedProperty(StaticKinds) {}
};

class ENGINE_API FStructProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FStructProperty, FProperty, "StructProperty", EPropertyKinds::Struct)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	UScriptStruct* const Struct;

	explicit FStructProperty(UScriptStruct* type);
	bool SameType(const FProperty* other) const override;
	uint32 GetValueTypeHash(const void* value) const override;
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const override;
};

/** Base of all properties that refer to an object and can return it as a pointer. */
class ENGINE_API FObjectPropertyBase : public FProperty
{
public:
	static constexpr EPropertyKinds StaticKinds = FProperty::StaticKinds | EPropertyKinds::ObjectBase;

	/** Required class of the object. */
	UClass* const PropertyClass;

	bool SameType(const FProperty* other) const override;
	/** Returns the object if it is in memory. Null for a soft reference to an object that is not loaded. */
	virtual UObject* GetObjectPropertyValue(const void* value) const = 0;
	/** Sets the reference. If the object is not of the required class, the reference is set to null. */
	void SetObjectPropertyValue(void* value, UObject* object) const;
	UObject* GetObjectPropertyValue_InContainer(const void* container, int32 arrayIndex = 0) const
	{
		return GetObjectPropertyValue(ContainerPtrToValuePtr<void>(container, arrayIndex));
	}
	void SetObjectPropertyValue_InContainer(void* container, UObject* object, int32 arrayIndex = 0) const
	{
		SetObjectPropertyValue(ContainerPtrToValuePtr<void>(container, arrayIndex), object);
	}
	/** Returns true for null and for objects of the required class. */
	virtual bool IsAllowed(const UObject* object) const;
	void ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const override;

protected:
	FObjectPropertyBase(EPropertyKinds kinds, UClass* propertyClass) : FProperty(kinds), PropertyClass(propertyClass) {}
	virtual void StoreObject(void* value, UObject* object) const = 0;
	const TCHAR* ImportTextItem(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const override;
};

/** Property for a strong reference: a plain pointer or a TObjectPtr. */
class ENGINE_API FObjectProperty : public FObjectPropertyBase
{
	DECLARE_PROPERTY_KIND(FObjectProperty, FObjectPropertyBase, "ObjectProperty", EPropertyKinds::Object)
	OBJECT_PROPERTY
	explicit FObjectProperty(UClass* propertyClass) : FObjectProperty(StaticKinds, propertyClass) {}

protected:
	FObjectProperty(EPropertyKinds kinds, UClass* propertyClass);
};

/** Property for a pointer to a class, or for a TSubclassOf. */
class ENGINE_API FClassProperty final : public FObjectProperty
{
	DECLARE_PROPERTY_KIND(FClassProperty, FObjectProperty, "ClassProperty", EPropertyKinds::Class)
	/** Class from which the value has to derive. */
	UClass* const MetaClass;

	explicit FClassProperty(UClass* metaClass);
	FString GetCPPType() const override;
	bool SameType(const FProperty* other) const override;
	bool IsAllowed(const UObject* object) const override;
};

class ENGINE_API FWeakObjectProperty final : public FObjectPropertyBase
{
	DECLARE_PROPERTY_KIND(FWeakObjectProperty, FObjectPropertyBase, "WeakObjectProperty", EPropertyKinds::WeakObject)
	OBJECT_PROPERTY
	explicit FWeakObjectProperty(UClass* propertyClass);
};

class ENGINE_API FSoftObjectProperty : public FObjectPropertyBase
{
	DECLARE_PROPERTY_KIND(FSoftObjectProperty, FObjectPropertyBase, "SoftObjectProperty", EPropertyKinds::SoftObject)
	OBJECT_PROPERTY
	explicit FSoftObjectProperty(UClass* propertyClass) : FSoftObjectProperty(StaticKinds, propertyClass) {}
	void ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const override;

protected:
	FSoftObjectProperty(EPropertyKinds kinds, UClass* propertyClass);
	const TCHAR* ImportTextItem(
		const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const override;
};

class ENGINE_API FSoftClassProperty final : public FSoftObjectProperty
{
	DECLARE_PROPERTY_KIND(FSoftClassProperty, FSoftObjectProperty, "SoftClassProperty", EPropertyKinds::SoftClass)
	UClass* const MetaClass;

	explicit FSoftClassProperty(UClass* metaClass);
	FString GetCPPType() const override;
	bool SameType(const FProperty* other) const override;
	bool IsAllowed(const UObject* object) const override;
};

/** Property for a TScriptInterface. For saving, replication and garbage collection, it is handled like a reference to the object. */
class ENGINE_API FInterfaceProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FInterfaceProperty, FProperty, "InterfaceProperty", EPropertyKinds::Interface)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	UClass* const InterfaceClass;

	explicit FInterfaceProperty(UClass* interfaceClass);
	/** Sets the reference. If the object does not implement the interface, the reference is set to null. */
	void SetObjectPropertyValue(void* value, UObject* object) const;
	bool SameType(const FProperty* other) const override;
	uint32 GetValueTypeHash(const void* value) const override;
};

enum class EArrayPropertyFlags : uint8
{
	None = 0,
	/** Never set in this engine. */
	UsesMemoryImageAllocator = 1,
};
ENUM_CLASS_FLAGS(EArrayPropertyFlags)

class ENGINE_API FArrayProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FArrayProperty, FProperty, "ArrayProperty", EPropertyKinds::Array)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FProperty* const Inner;
	EArrayPropertyFlags ArrayFlags = EArrayPropertyFlags::None;

	explicit FArrayProperty(FProperty* inner);
	~FArrayProperty() override;
	bool SameType(const FProperty* other) const override;
	bool NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const override;
};

/** Accesses a TArray of any element type through its property. */
class ENGINE_API FScriptArrayHelper
{
public:
	FScriptArrayHelper(const FArrayProperty* property, const void* array);

	int32 Num() const;
	bool IsValidIndex(int32 index) const { return index >= 0 && index < Num(); }
	/** Returns the address of an element. Index 0 is the start of the storage. */
	uint8* GetRawPtr(int32 index = 0) const;
	/** Changes the number of elements. New elements are default-constructed, and elements beyond the new number are destroyed. */
	void Resize(int32 count);
	int32 AddValue();
	void InsertValues(int32 index, int32 count = 1);
	void RemoveValues(int32 index, int32 count = 1);
	void EmptyValues(int32 slack = 0);

private:
	FProperty* Inner;
	FScriptArray* Array;
};

/** Property for a TMap. All operations keep the order in which the entries were added. */
class ENGINE_API FMapProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FMapProperty, FProperty, "MapProperty", EPropertyKinds::Map)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FProperty* const KeyProp;
	FProperty* const ValueProp;
	const FContainerOps& Ops;

	FMapProperty(FProperty* key, FProperty* value, const FContainerOps& ops);
	~FMapProperty() override;
	bool SameType(const FProperty* other) const override;
};

class ENGINE_API FSetProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FSetProperty, FProperty, "SetProperty", EPropertyKinds::Set)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FProperty* const ElementProp;
	const FContainerOps& Ops;

	FSetProperty(FProperty* element, const FContainerOps& ops);
	~FSetProperty() override;
	bool SameType(const FProperty* other) const override;
};

/**
 * Access to a TMap of any type, through its property. Valid indices are below GetMaxIndex(). Indices of removed entries stay unused. Call
 * Rehash after changing keys directly.
 */
class ENGINE_API FScriptMapHelper
{
public:
	FScriptMapHelper(const FMapProperty* property, const void* map) : Property(property), Map(const_cast<void*>(map)) {}

	int32 Num() const;
	int32 GetMaxIndex() const;
	bool IsValidIndex(int32 index) const { return GetKeyPtr(index) != nullptr; }
	/** Return null if there is no entry with this index. */
	uint8* GetKeyPtr(int32 index) const;
	uint8* GetValuePtr(int32 index) const;
	/** Returns null if the key is missing. */
	uint8* FindValue(const void* key) const;
	/** Returns the value of a key. If the key is missing, adds it with a default value. */
	uint8* FindOrAdd(const void* key) const;
	void AddPair(const void* key, const void* value) const;
	bool Remove(const void* key) const;
	void EmptyValues(int32 slack = 0) const;
	void Rehash() const;

private:
	const FMapProperty* Property;
	void* Map;
};

/** Accesses a TSet through its property, without knowing the element type. */
class ENGINE_API FScriptSetHelper
{
public:
	FScriptSetHelper(const FSetProperty* property, const void* set) : Property(property), Set(const_cast<void*>(set)) {}

	int32 Num() const;
	int32 GetMaxIndex() const;
	bool IsValidIndex(int32 index) const { return GetElementPtr(index) != nullptr; }
	/** Returns null if there is no element with this index. */
	uint8* GetElementPtr(int32 index) const;
	bool Contains(const void* element) const;
	void AddElement(const void* element) const;
	bool Remove(const void* element) const;
	void EmptyElements(int32 slack = 0) const;
	void Rehash() const;

private:
	const FSetProperty* Property;
	void* Set;
};

/** Script delegate with a single binding. See UObject/ScriptDelegates.h. */
class ENGINE_API FDelegateProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FDelegateProperty, FProperty, "DelegateProperty", EPropertyKinds::Delegate)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FDelegateProperty();
};

class ENGINE_API FMulticastDelegateProperty final : public FProperty
{
	DECLARE_PROPERTY_KIND(FMulticastDelegateProperty, FProperty, "MulticastDelegateProperty", EPropertyKinds::MulticastDelegate)
	PROPERTY_OPERATIONS
	PROPERTY_TEXT
	FMulticastDelegateProperty();
};

#undef OBJECT_PROPERTY
#undef PROPERTY_TEXT
#undef PROPERTY_OPERATIONS
#undef DECLARE_NUMERIC_PROPERTY
#undef DECLARE_PROPERTY_KIND

/**
 * Iterates over the properties or functions of a type, then over those of its parents. Keeps the order of declaration. The result of a
 * function comes after its parameters.
 */
template <typename T>
class TFieldIterator
{
public:
	explicit TFieldIterator(const UStruct* start, EIncludeSuperFlag::Type includeSuper = EIncludeSuperFlag::IncludeSuper)
		: Struct(start), bIncludeSuper(includeSuper == EIncludeSuperFlag::IncludeSuper)
	{
		Current = Struct ? First(Struct) : nullptr;
		Settle();
	}

	explicit operator bool() const { return Current != nullptr; }
	T* operator*() const { return static_cast<T*>(Current); }
	T* operator->() const { return static_cast<T*>(Current); }
	TFieldIterator& operator++()
	{
		Current = Current->Next;
		Settle();
		return *this;
	}

	TFieldIterator begin() const { return *this; }
	TFieldIterator end() const { return TFieldIterator(nullptr); }
	bool operator!=(const TFieldIterator& other) const { return Current != other.Current; }

private:
	static constexpr bool bProperties = std::is_base_of_v<FProperty, T>;
	using FField = std::conditional_t<bProperties, FProperty, UField>;

	static FField* First(const UStruct* of)
	{
		if constexpr (bProperties)
		{
			return of->ChildProperties;
		}
		else
		{
			return of->Children;
		}
	}

	static bool IsWanted(FField* field)
	{
		if constexpr (bProperties)
		{
			return field->template IsA<T>();
		}
		else
		{
			return true;
		}
	}

	/** Skips fields until Current is of type T. After the last field, continues with the parent struct. */
	void Settle()
	{
		while (Struct && !(Current && IsWanted(Current)))
		{
			if (Current)
			{
				Current = Current->Next;
				continue;
			}
			Struct = bIncludeSuper ? Struct->GetSuperStruct() : nullptr;
			Current = Struct ? First(Struct) : nullptr;
		}
	}

	const UStruct* Struct;
	FField* Current = nullptr;
	bool bIncludeSuper;
};

/** Finds a property of a type or its parents. Null if there is none, or if it is not a T. */
template <typename T>
T* FindFProperty(const UStruct* owner, FName name)
{
	return owner ? CastField<T>(owner->FindPropertyByName(name)) : nullptr;
}
