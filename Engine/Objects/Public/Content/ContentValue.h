#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"
#include "Containers/String.h"

class FProperty;
class UObject;
class UScriptStruct;

/** One value of a content file, with the line it stands on. Numbers are kept as text, so that none loses a digit. */
class ENGINE_API FContentValue
{
public:
	enum class EKind : uint8
	{
		Null,
		Bool,
		Number,
		String,
		Array,
		Object,
	};

	FContentValue() = default;
	explicit FContentValue(EKind kind, FString text = FString(), int32 line = 0) : Kind(kind), Line(line), Text(MoveTemp(text)) {}
	/**
	 * The text of a content file: JSON, with comments and trailing commas allowed. A mistake costs the member that it is in: reading
	 * goes on with the next entry of the outermost object, as far as brackets tell where that begins.
	 */
	static FContentValue Parse(const TArray<uint8>& utf8, class FContentErrors& errors);

	EKind GetKind() const { return Kind; }
	bool IsObject() const { return Kind == EKind::Object; }
	bool IsArray() const { return Kind == EKind::Array; }
	int32 GetLine() const { return Line; }
	/** "true" or "false", the digits of a number, or a string; empty for the rest. */
	const FString& GetText() const { return Text; }

	/** Of an array, or the members of an object in the order of the file. */
	const TArray<FContentValue>& GetElements() const { return Elements; }
	/** The name under which a member stands. */
	const FString& GetKey() const { return Key; }
	/** The member of that very name, case included, or null. */
	const FContentValue* Find(const TCHAR* key) const;
	/** The text of a member, or nothing. */
	FString FindText(const TCHAR* key) const;

	/** Adds a member, or an element when there is no key. */
	FContentValue& Add(FContentValue value, FString key = FString());

private:
	friend class FContentParser;

	EKind Kind = EKind::Null;
	int32 Line = 0;
	FString Key;
	FString Text;
	TArray<FContentValue> Elements;
};

/** Where the mistakes of one declaration are told: with file, line and what they are about. They also go to the log. */
class ENGINE_API FContentErrors
{
public:
	/** @param source   the file, or what else the declaration comes from */
	explicit FContentErrors(FString source) : Source(MoveTemp(source)) {}

	void Add(const FContentValue& where, const FString& what) { Add(where.GetLine(), what); }
	void Add(int32 line, const FString& what);
	bool IsEmpty() const { return Messages.IsEmpty(); }
	const TArray<FString>& GetMessages() const { return Messages; }

private:
	FString Source;
	TArray<FString> Messages;
};

/**
 * Writes a value of a content file into one element of a property. What makes no sense leaves it alone and is told.
 *
 * `owner` holds the property; objects that the value declares in place are made inside it.
 */
ENGINE_API bool ImportContentValue(
	const FProperty* property, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors);

/** All members of `value` that name properties of the object. Those in `reserved` are passed over. */
ENGINE_API void ImportContentMembers(
	UObject* object, const FContentValue& value, FContentErrors& errors, TConstArrayView<const TCHAR*> reserved = {});
/** The same for a struct in memory that belongs to `owner`. */
ENGINE_API void ImportContentMembers(
	const UScriptStruct* type, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors);
