#pragma once

/**
 * Tells the reflection system which operations a struct implements with its own functions. To enable an operation, specialize
 * TStructOpsTypeTraits after the definition of the struct:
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
		/** `bool Serialize(FArchive&)`: reads or writes the struct's own format. If it returns false, the properties are stored by name. */
		WithSerializer = false,
		/** The operator `archive << value` serializes the complete value. */
		WithArchiveOperator = false,
		/** `void PostSerialize(const FArchive&)`: called for each value after it was read. */
		WithPostSerialize = false,
		/**
		 * `bool SerializeFromMismatchedTag(const FPropertyTag&, FArchive&)`: reads a value that was saved with another type. If it returns
		 * false, the value is skipped.
		 */
		WithSerializeFromMismatchedTag = false,
		/** `bool Identical(const T*, uint32 portFlags) const`: used instead of operator== or a comparison of the properties. */
		WithIdentical = false,
		WithIdenticalViaEquality = false,
		/** `void AddStructReferencedObjects(FReferenceCollector&)`: reports references in addition to those in the properties. */
		WithAddStructReferencedObjects = false,
		/** `bool NetSerialize(FArchive&, UPackageMap*, bool& outSuccess)`: reads or writes the value in its own network format. */
		WithNetSerializer = false,
		/**
		 * `bool NetDeltaSerialize(FNetDeltaSerializeInfo&)`: writes only the changes that the receiver does not have yet, or reads such
		 * changes.
		 */
		WithNetDeltaSerializer = false,
		/** `void ExportTextItem(FString& out, uint32 portFlags) const`: writes the value in its own text format instead of "(A=1,B=2)". */
		WithExportTextItem = false,
		/**
		 * `bool ImportTextItem(const TCHAR*& text, uint32 portFlags)`: reads the value and moves `text` to its end. If it returns false,
		 * the usual format is read.
		 */
		WithImportTextItem = false,
	};
};

template <typename T>
struct TStructOpsTypeTraits : TStructOpsTypeTraitsBase2<T>
{
};
