#pragma once

/**
 * What a struct brings itself, to be called wherever it occurs. Specialise TStructOpsTypeTraits for it behind its definition:
 *
 *	template <>
 *	struct TStructOpsTypeTraits<FFluidBox> : TStructOpsTypeTraitsBase2<FFluidBox>
 *	{
 *		enum { WithSerializer = true };
 *	};
 */
template <typename T>
struct TStructOpsTypeTraitsBase2
{
	enum
	{
		/** `bool Serialize(FArchive&)`: true replaces the tagged form, even if nothing was written. */
		WithSerializer = false,
		/** `archive << value` is the whole form. For the engine's own value types. */
		WithArchiveOperator = false,
		/** `void PostSerialize(const FArchive&)`: once for each value read. */
		WithPostSerialize = false,
		/** `bool SerializeFromMismatchedTag(const FPropertyTag&, FArchive&)`: the stored type differs; false skips the data. */
		WithSerializeFromMismatchedTag = false,
		/** `bool Identical(const T*, uint32 portFlags) const`: decides instead of operator== or the properties. */
		WithIdentical = false,
		WithIdenticalViaEquality = false,
		/** `void AddStructReferencedObjects(FReferenceCollector&)`: in addition to what the properties show. */
		WithAddStructReferencedObjects = false,
		/** `bool NetSerialize(FArchive&, UPackageMap*, bool& outSuccess)`. */
		WithNetSerializer = false,
		/** `bool NetDeltaSerialize(FNetDeltaSerializeInfo&)`. */
		WithNetDeltaSerializer = false,
		/** `void ExportTextItem(FString& out, uint32 portFlags) const`: another text than "(A=1,B=2)". */
		WithExportTextItem = false,
		/** `bool ImportTextItem(const TCHAR*& text, uint32 portFlags)`: moves behind the value; false takes the usual text. */
		WithImportTextItem = false,
	};
};

template <typename T>
struct TStructOpsTypeTraits : TStructOpsTypeTraitsBase2<T>
{
};
