#pragma once

#include "Containers/Array.h"
#include "Containers/ArrayView.h"
#include "Containers/String.h"

class FProperty;
class UObject;
class UScriptStruct;

/** Value in a content file, with its line number. Numbers are stored as text, so that no digit is lost. */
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
	 * Parses a content file: JSON with comments and trailing commas. After a syntax error, the result contains only the entries before the one
	 * with the error.
	 */
	static FContentValue Parse(const TArray<uint8>& utf8, class FContentErrors& errors);

	EKind GetKind() const { return Kind; }
	bool IsObject() const { return Kind == EKind::Object; }
	bool IsArray() const { return Kind == EKind::Array; }
	int32 GetLine() const { return Line; }
	/** Returns "true" or "false", the digits of a number, or a string. Empty for other kinds. */
	const FString& GetText() const { return Text; }

	/** Returns the elements of an array, or the members of an object in the order of the file. */
	const TArray<FContentValue>& GetElements() const { return Elements; }
	/** Returns the name of this value if it is a member of an object, otherwise an empty string. */
	const FString& GetKey() const { return Key; }
	/** Case-sensitive. Returns null if there is no such member. */
	const FContentValue* Find(const TCHAR* key) const;
	/** Returns the text of a member, or an empty string if there is no such member. */
	FString FindText(const TCHAR* key) const;

	/** Adds a member, or an array element if `key` is empty. */
	FContentValue& Add(FContentValue value, FString key = FString());

private:
	friend class FContentParser;

	EKind Kind = EKind::Null;
	int32 Line = 0;
	FString Key;
	FString Text;
	TArray<FContentValue> Elements;
};

/** Collects the errors that were found in a content file, each with file and line, and writes them to the log. */
class ENGINE_API FContentErrors
{
public:
	/** `source` is the path of the content file. It appears in the messages. */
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
 * Sets a property, or one element of a fixed array. Reports an error and changes nothing if the value is invalid. New objects are created
 * inside `owner`.
 */
ENGINE_API bool ImportContentValue(
	const FProperty* property, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors);

/** Sets the properties of `object` that have the same names as members of `value`. Skips names in `reserved`. */
ENGINE_API void ImportContentMembers(
	UObject* object, const FContentValue& value, FContentErrors& errors, TConstArrayView<const TCHAR*> reserved = {});
/** Sets the members of the struct at `target` that have the same names as members of `value`. `owner` contains the struct. */
ENGINE_API void ImportContentMembers(
	const UScriptStruct* type, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors);
