#pragma once

// C++ operations of structs, maps and sets, as functions for values in raw memory. For generated code. Other code uses UScriptStruct,
// FScriptMapHelper and FScriptSetHelper.

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "UObject/ObjectMacros.h"
#include "UObject/StructTraits.h"

#include <new>

class FArchive;
class FReferenceCollector;
class UPackageMap;
struct FNetDeltaSerializeInfo;
struct FPropertyTag;

/** Operations of a struct type. If the type does not support an operation, its function pointer is null. */
struct FStructOps
{
	int32 Size;
	int32 Alignment;
	/** True if values can be copied as bytes and need no destructor. */
	bool IsPlainOldData;
	/** True if all bytes of the default value are 0. */
	bool HasZeroConstructor;

	void (*Construct)(void* memory);
	void (*Destruct)(void* value);
	void (*Copy)(void* target, const void* source);
	bool (*Identical)(const void* a, const void* b, uint32 portFlags);
	uint32 (*GetTypeHash)(const void* value);
	bool (*Serialize)(FArchive& archive, void* value);
	void (*PostSerialize)(const FArchive& archive, void* value);
	bool (*SerializeFromMismatchedTag)(const FPropertyTag& tag, FArchive& archive, void* value);
	void (*AddStructReferencedObjects)(void* value, FReferenceCollector& collector);
	bool (*NetSerialize)(FArchive& archive, UPackageMap* map, bool& outSuccess, void* value);
	bool (*NetDeltaSerialize)(FNetDeltaSerializeInfo& info, void* value);
	void (*ExportTextItem)(FString& out, const void* value, uint32 portFlags);
	bool (*ImportTextItem)(const TCHAR*& text, void* value, uint32 portFlags);
};

template <typename T>
concept CHasTypeHash = requires(const T& value)
{
	uint32(GetTypeHash(value));
};

/** Provides the FStructOps of the type T in its member `Ops`. */
template <typename T>
struct TStructOps
{
	using Traits = TStructOpsTypeTraits<T>;

	static void Construct(void* memory) { ::new (memory) T(); }
	static void Destruct(void* value) { static_cast<T*>(value)->~T(); }
	static void Copy(void* target, const void* source) { *static_cast<T*>(target) = *static_cast<const T*>(source); }

	// These functions return null if the traits of the type do not contain the operation.

	static constexpr auto GetIdentical() -> decltype(FStructOps::Identical)
	{
		if constexpr (Traits::WithIdentical)
		{
			return [](const void* a, const void* b, uint32 portFlags)
			{ return static_cast<const T*>(a)->Identical(static_cast<const T*>(b), portFlags); };
		}
		else if constexpr (Traits::WithIdenticalViaEquality)
		{
			return [](const void* a, const void* b, uint32) -> bool
			{ return *static_cast<const T*>(a) == *static_cast<const T*>(b); };
		}
		return nullptr;
	}
	static constexpr auto GetHash() -> decltype(FStructOps::GetTypeHash)
	{
		if constexpr (CHasTypeHash<T>)
		{
			return [](const void* value) { return uint32(GetTypeHash(*static_cast<const T*>(value))); };
		}
		return nullptr;
	}
	static constexpr auto GetSerialize() -> decltype(FStructOps::Serialize)
	{
		if constexpr (Traits::WithSerializer)
		{
			return [](FArchive& archive, void* value) -> bool { return static_cast<T*>(value)->Serialize(archive); };
		}
		else if constexpr (Traits::WithArchiveOperator)
		{
			return [](FArchive& archive, void* value)
			{
				archive << *static_cast<T*>(value);
				return true;
			};
		}
		return nullptr;
	}
	static constexpr auto GetPostSerialize() -> decltype(FStructOps::PostSerialize)
	{
		if constexpr (Traits::WithPostSerialize)
		{
			return [](const FArchive& archive, void* value) { static_cast<T*>(value)->PostSerialize(archive); };
		}
		return nullptr;
	}
	static constexpr auto GetSerializeFromMismatchedTag() -> decltype(FStructOps::SerializeFromMismatchedTag)
	{
		if constexpr (Traits::WithSerializeFromMismatchedTag)
		{
			return [](const FPropertyTag& tag, FArchive& archive, void* value)
			{ return static_cast<T*>(value)->SerializeFromMismatchedTag(tag, archive); };
		}
		return nullptr;
	}
	static constexpr auto GetAddStructReferencedObjects() -> decltype(FStructOps::AddStructReferencedObjects)
	{
		if constexpr (Traits::WithAddStructReferencedObjects)
		{
			return [](void* value, FReferenceCollector& collector)
			{ static_cast<T*>(value)->AddStructReferencedObjects(collector); };
		}
		return nullptr;
	}
	static constexpr auto GetNetSerialize() -> decltype(FStructOps::NetSerialize)
	{
		if constexpr (Traits::WithNetSerializer)
		{
			return [](FArchive& archive, UPackageMap* map, bool& outSuccess, void* value) -> bool
			{ return static_cast<T*>(value)->NetSerialize(archive, map, outSuccess); };
		}
		return nullptr;
	}
	static constexpr auto GetNetDeltaSerialize() -> decltype(FStructOps::NetDeltaSerialize)
	{
		if constexpr (Traits::WithNetDeltaSerializer)
		{
			return [](FNetDeltaSerializeInfo& info, void* value) -> bool
			{ return static_cast<T*>(value)->NetDeltaSerialize(info); };
		}
		return nullptr;
	}
	static constexpr auto GetExportTextItem() -> decltype(FStructOps::ExportTextItem)
	{
		if constexpr (Traits::WithExportTextItem)
		{
			return [](FString& out, const void* value, uint32 portFlags)
			{ static_cast<const T*>(value)->ExportTextItem(out, portFlags); };
		}
		return nullptr;
	}
	static constexpr auto GetImportTextItem() -> decltype(FStructOps::ImportTextItem)
	{
		if constexpr (Traits::WithImportTextItem)
		{
			return [](const TCHAR*& text, void* value, uint32 portFlags)
			{ return static_cast<T*>(value)->ImportTextItem(text, portFlags); };
		}
		return nullptr;
	}

	static constexpr FStructOps Ops = {
		sizeof(T),
		alignof(T),
		__is_trivially_copyable(T),
		__is_trivially_constructible(T),
		Construct,
		Destruct,
		Copy,
		GetIdentical(),
		GetHash(),
		GetSerialize(),
		GetPostSerialize(),
		GetSerializeFromMismatchedTag(),
		GetAddStructReferencedObjects(),
		GetNetSerialize(),
		GetNetDeltaSerialize(),
		GetExportTextItem(),
		GetImportTextItem(),
	};
};

/** Operations of a set or map type. Each entry is an element or a key-value pair. Some indices below GetMaxIndex have no entry. */
struct FContainerOps
{
	int32 Size;
	int32 Alignment;
	/** Offset from an entry to its value. 0 for a set. */
	int32 ValueOffset;

	void (*Construct)(void* memory);
	void (*Destruct)(void* container);
	void (*Copy)(void* target, const void* source);
	int32 (*Num)(const void* container);
	int32 (*GetMaxIndex)(const void* container);
	/** Returns null if there is no entry at this index. */
	void* (*GetEntry)(const void* container, int32 index);
	void* (*Find)(const void* container, const void* key);
	/** Returns the entry with this key. If there is none, adds an entry with a default value. */
	void* (*FindOrAdd)(void* container, const void* key);
	/** Adds an entry, even if the container already has an entry with this key. */
	void* (*AddDuplicate)(void* container, const void* key);
	bool (*Remove)(void* container, const void* key);
	void (*Empty)(void* container, int32 slack);
	/** Rebuilds the hash table. Has to be called after keys were changed directly. */
	void (*Rehash)(void* container);
};

/** Requirements for the keys of maps and sets: a GetTypeHash function and `==`. */
template <typename T>
concept CKeyOfContainer = requires(const T& key)
{
	GetTypeHash(key);
	key == key;
};

template <typename Container>
requires CKeyOfContainer<typename Container::KeyType>
struct TContainerOps
{
	using KeyType = typename Container::KeyType;
	using EntryType = typename Container::ElementType;
	static constexpr bool bIsMap = !std::is_same_v<KeyType, EntryType>;

	static Container& Get(const void* container) { return *static_cast<Container*>(const_cast<void*>(container)); }
	static const KeyType& GetKey(const void* key) { return *static_cast<const KeyType*>(key); }

	static void* GetEntry(const void* container, int32 index)
	{
		const FSetElementId id = FSetElementId::FromInteger(index);
		if (!Get(container).IsValidId(id))
		{
			return nullptr;
		}
		if constexpr (bIsMap)
		{
			return &Get(container).Get(id);
		}
		else
		{
			return &Get(container)[id];
		}
	}
	static void* Find(const void* container, const void* key)
	{
		if constexpr (bIsMap)
		{
			// Computes the address of the pair from the address of its value, which has a fixed offset in the pair.
			auto* const value = Get(container).Find(GetKey(key));
			return value ? reinterpret_cast<uint8*>(value) - offsetof(EntryType, Value) : nullptr;
		}
		else
		{
			return Get(container).Find(GetKey(key));
		}
	}
	static void* FindOrAdd(void* container, const void* key)
	{
		if constexpr (bIsMap)
		{
			return reinterpret_cast<uint8*>(&Get(container).FindOrAdd(GetKey(key))) - offsetof(EntryType, Value);
		}
		else
		{
			return &Get(container).FindOrAdd(GetKey(key));
		}
	}
	static void* AddDuplicate(void* container, const void* key)
	{
		Container& target = Get(container);
		if constexpr (bIsMap)
		{
			return &target.Get(target.AddDuplicate(EntryType(GetKey(key), typename Container::ValueType())));
		}
		else
		{
			return &target[target.AddDuplicate(EntryType(GetKey(key)))];
		}
	}
	static constexpr int32 GetValueOffset()
	{
		if constexpr (bIsMap)
		{
			return offsetof(EntryType, Value);
		}
		return 0;
	}

	static constexpr FContainerOps Ops = {
		sizeof(Container),
		alignof(Container),
		GetValueOffset(),
		[](void* memory) { ::new (memory) Container(); },
		[](void* container) { Get(container).~Container(); },
		[](void* target, const void* source) { Get(target) = Get(source); },
		[](const void* container) { return Get(container).Num(); },
		[](const void* container) { return Get(container).GetMaxIndex(); },
		GetEntry,
		Find,
		FindOrAdd,
		AddDuplicate,
		[](void* container, const void* key) { return Get(container).Remove(GetKey(key)) > 0; },
		[](void* container, int32 slack) { Get(container).Empty(slack); },
		[](void* container) { Get(container).Rehash(); },
	};
};
