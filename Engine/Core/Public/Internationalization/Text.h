#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "UObject/NameTypes.h"

class FArchive;
class FFormatArgumentValue;
class FTextData;

enum class EStringTableLoadingPolicy : uint8
{
	/** Reads only tables that are registered. */
	Find,
	/** Loads a table that is not registered yet at the first read. */
	FindOrLoad,
};

/**
 * A text for players.
 *
 * It remembers where it comes from (a string table, a literal with its key, a pattern with its arguments), and finds its words
 * when it is read: a text may name a table that is loaded later, and a text that was saved or sent reads in the language of
 * whoever opens it. Copies share their data; reading is safe on any thread.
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
	/** Words typed or received at run time: the same in every language. */
	static FText FromString(FString text);
	static FText FromName(const FName& name);
	static FText AsCultureInvariant(FString text);
	/** The entry `key` of a string table, looked up at each read. A missing one reads as a visible placeholder. */
	static FText FromStringTable(
		const FName& tableId, const FString& key, EStringTableLoadingPolicy policy = EStringTableLoadingPolicy::FindOrLoad);
	/** What LOCTEXT and NSLOCTEXT make. */
	static FText FromLiteral(const TCHAR* textNamespace, const TCHAR* key, const TCHAR* source);
	/** A whole or fractional number, grouped as the current culture does. */
	static FText AsNumber(int64 number);
	static FText AsNumber(double number);
	template <typename T>
	requires std::is_integral_v<T>
	static FText AsNumber(T number) { return AsNumber(int64(number)); }

	/** Fills `{0}`, `{1}` with the arguments in their order: texts, strings or numbers. A place without argument stays as it is. */
	template <typename... Args>
	static FText Format(const FText& pattern, const Args&... args);
	/** Fills `{StationName}` with the argument of that name. */
	static FText Format(const FText& pattern, const TMap<FString, FFormatArgumentValue>& namedArguments);
	static FText Format(const FText& pattern, const TArray<FFormatArgumentValue>& arguments);

	/** The words to show. They stay valid while this text or a copy lives. */
	const FString& ToString() const;
	/** The words in the language of the source, whatever the player reads: for comparing with fixed names. */
	FString BuildSourceString() const;
	/** How property texts name the source, `LOCTABLE("table", "key")` or `NSLOCTEXT("namespace", "key", "words")`; else empty. */
	FString GetSourceReference() const;

	bool IsEmpty() const { return !Data || ToString().IsEmpty(); }
	bool EqualTo(const FText& other) const { return CompareTo(other) == 0; }
	/** Below, at or above 0 in the order of the current culture. */
	int32 CompareTo(const FText& other) const;
	int32 CompareToCaseIgnored(const FText& other) const;
	/** True when both come from the same place with the same arguments, so that they read alike in every language. */
	bool IdenticalTo(const FText& other) const;

	/** In the culture's rules for letters. */
	FText ToLower() const;
	FText ToUpper() const;

	/** Writes or reads where the text comes from, not its words. */
	static void SerializeText(FArchive& archive, FText& text);

private:
	explicit FText(FTextData* data) : Data(data) {}

	FTextData* Data = nullptr;
};

template <>
struct TIsTriviallyRelocatable<FText> : std::true_type
{
};

/** Something that stands in a pattern's place: a text, a string or a number. */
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

/** A text written in the source, with the key under which translations know it. */
#define NSLOCTEXT(textNamespace, key, source) FText::FromLiteral(TEXT(textNamespace), TEXT(key), TEXT(source))
/** The same in the namespace that the file defines as LOCTEXT_NAMESPACE. */
#define LOCTEXT(key, source) NSLOCTEXT(LOCTEXT_NAMESPACE, key, source)
/** A text that is the same in every language. */
#define INVTEXT(source) FText::AsCultureInvariant(TEXT(source))
