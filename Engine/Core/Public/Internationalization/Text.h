#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "UObject/NameTypes.h"

class FArchive;
class FFormatArgumentValue;
class FTextData;

enum class EStringTableLoadingPolicy : uint8
{
	/** Finds the text only if its table is already registered. */
	Find,
	/** When the text is first read, loads the table if it is not registered. */
	FindOrLoad,
};

/**
 * Text for players, which can be translated.
 *
 * Stores its source: a string table entry, a literal with its key, or a pattern with arguments. Each read looks up the string in the
 * reader's language. The string table may be loaded later. Copies share their data. Any thread may read a text.
 */
class ENGINE_API FText
{
public:
	constexpr FText() = default;
	FText(const FText& other);
	FText(FText&& other) noexcept : Data(other.Data) { other.Data = nullptr; }
	FText& operator=(const FText& other);
	FText& operator=(FText&& other) noexcept;
	~FText();

	static const FText& GetEmpty();
	/** Returns a text that is the same in every language, such as a name that a player typed. */
	static FText FromString(FString text);
	static FText FromName(const FName& name);
	static FText AsCultureInvariant(FString text);
	/** Returns the text with this key in a string table. Displays a placeholder while the entry is missing. */
	static FText FromStringTable(
		const FName& tableId, const FString& key, EStringTableLoadingPolicy policy = EStringTableLoadingPolicy::FindOrLoad);
	/** Called by the macros LOCTEXT and NSLOCTEXT. */
	static FText FromLiteral(const TCHAR* textNamespace, const TCHAR* key, const TCHAR* source);
	/** Returns a number in the format of the current culture. */
	static FText AsNumber(int64 number);
	static FText AsNumber(double number);
	template <typename T>
	requires std::is_integral_v<T>
	static FText AsNumber(T number) { return AsNumber(int64(number)); }

	/**
	 * Replaces `{0}`, `{1}` and so on with the arguments, which are texts, strings or numbers. A placeholder without an argument stays
	 * unchanged.
	 */
	template <typename... Args>
	static FText Format(const FText& pattern, const Args&... args);
	/** Replaces placeholders such as `{StationName}` with the argument of this name. */
	static FText Format(const FText& pattern, const TMap<FString, FFormatArgumentValue>& namedArguments);
	static FText Format(const FText& pattern, const TArray<FFormatArgumentValue>& arguments);

	/** Returns the displayed string. The reference is valid while this text or a copy of it exists. */
	const FString& ToString() const;
	/** Returns the string in the source language, for comparisons that must not depend on the player's language. */
	FString BuildSourceString() const;
	/**
	 * Returns the code that creates this text: `LOCTABLE("table", "key")` or `NSLOCTEXT("namespace", "key", "words")`. Empty for other
	 * sources.
	 */
	FString GetSourceReference() const;

	/** Returns true if the text consists of a pattern and its arguments. */
	bool IsFormatted() const;
	bool IsEmpty() const { return !Data || ToString().IsEmpty(); }
	bool EqualTo(const FText& other) const { return CompareTo(other) == 0; }
	/** Compares in the order of the current culture. Negative if this text comes first, 0 if both are equal. */
	int32 CompareTo(const FText& other) const;
	int32 CompareToCaseIgnored(const FText& other) const;
	/** Returns true if both texts have the same source and the same arguments. Such texts are equal in every language. */
	bool IdenticalTo(const FText& other) const;

	/** Convert the text to lowercase or uppercase by the rules of the current culture. */
	FText ToLower() const;
	FText ToUpper() const;

	/** Saves or loads the text. Translated texts are stored as keys, because each player may use another language. */
	static void SerializeText(FArchive& archive, FText& text);

private:
	explicit FText(FTextData* data) : Data(data) {}

	FTextData* Data = nullptr;
};

template <>
struct TIsTriviallyRelocatable<FText> : std::true_type
{
};

/** Value that replaces a placeholder in a format pattern. */
class FFormatArgumentValue : public FText
{
public:
	FFormatArgumentValue() = default;
	FFormatArgumentValue(FText text) : FText(MoveTemp(text)) {}
	FFormatArgumentValue(FString text) : FText(FromString(MoveTemp(text))) {}
	FFormatArgumentValue(const TCHAR* text) : FText(FromString(text)) {}
	FFormatArgumentValue(int32 number) : FText(AsNumber(int64(number))) {}
	FFormatArgumentValue(uint32 number) : FText(AsNumber(int64(number))) {}
	FFormatArgumentValue(int64 number) : FText(AsNumber(number)) {}
	FFormatArgumentValue(uint64 number) : FText(AsNumber(int64(number))) {}
	FFormatArgumentValue(float number) : FText(AsNumber(double(number))) {}
	FFormatArgumentValue(double number) : FText(AsNumber(number)) {}
};

using FFormatNamedArguments = TMap<FString, FFormatArgumentValue>;
using FFormatOrderedArguments = TArray<FFormatArgumentValue>;

template <typename... Args>
FText FText::Format(const FText& pattern, const Args&... args)
{
	FFormatOrderedArguments arguments;
	arguments.Reserve(sizeof...(args));
	(arguments.Add(FFormatArgumentValue(args)), ...);
	return Format(pattern, arguments);
}

/** Text in the source code, with the key for its translations. */
#define NSLOCTEXT(textNamespace, key, source) FText::FromLiteral(TEXT(textNamespace), TEXT(key), TEXT(source))
/** NSLOCTEXT in the namespace that the file defines as LOCTEXT_NAMESPACE. */
#define LOCTEXT(key, source) NSLOCTEXT(LOCTEXT_NAMESPACE, key, source)
/** A text that is the same in every language. */
#define INVTEXT(source) FText::AsCultureInvariant(TEXT(source))
