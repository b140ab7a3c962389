#pragma once

#include "Internationalization/Text.h"
#include "Templates/Atomic.h"

class FArchive;

/** Where a text comes from. The numbers are stored and sent. */
enum class ETextSource : uint8
{
	Empty = 0,
	String = 1,
	Invariant = 2,
	Literal = 3,
	TableEntry = 4,
	Pattern = 5,
	Integer = 6,
	Real = 7,
};

/** What copies of a text share: where its words come from. It never changes once a text holds it. */
class FTextData
{
public:
	FTextData() = default;
	FTextData(const FTextData&) = delete;
	FTextData& operator=(const FTextData&) = delete;
	virtual ~FTextData() = default;

	virtual ETextSource GetSource() const = 0;
	/** The words to show, valid as long as this lives. */
	virtual const FString& GetDisplayString() const = 0;
	virtual FString BuildSourceString() const { return GetDisplayString(); }
	virtual FString GetSourceReference() const { return FString(); }
	/** `other` has the same source. */
	virtual bool IsIdentical(const FTextData& other) const = 0;
	/** Writes what the words are found by, or reads it into a new object. */
	virtual void Serialize(FArchive& archive) = 0;

	void AddReference() { References.FetchAdd(1, EMemoryOrder::Relaxed); }
	void Release()
	{
		if (References.FetchSub(1, EMemoryOrder::AcquireRelease) == 1)
		{
			delete this;
		}
	}

private:
	TAtomic<int32> References{1};
};

/** Words that are the same in every language. */
class FTextString final : public FTextData
{
public:
	explicit FTextString(ETextSource source, FString words = FString()) : Words(MoveTemp(words)), Source(source) {}

	ETextSource GetSource() const override { return Source; }
	const FString& GetDisplayString() const override { return Words; }
	bool IsIdentical(const FTextData& other) const override;
	void Serialize(FArchive& archive) override;

private:
	FString Words;
	ETextSource Source;
};

/** Words that stand in the code, with the key under which a translator knows them. */
class FTextLiteral final : public FTextData
{
public:
	FTextLiteral() = default;
	FTextLiteral(const TCHAR* textNamespace, const TCHAR* key, const TCHAR* words)
		: Namespace(textNamespace), Key(key), Words(words)
	{
	}

	ETextSource GetSource() const override { return ETextSource::Literal; }
	FString GetSourceReference() const override;
	const FString& GetDisplayString() const override { return Words; }
	bool IsIdentical(const FTextData& other) const override;
	void Serialize(FArchive& archive) override;

private:
	FString Namespace;
	FString Key;
	FString Words;
};

/** A text whose words are put together when they are read, and again after something they depend on may have changed. */
class FTextBuilt : public FTextData
{
public:
	~FTextBuilt() override;
	const FString& GetDisplayString() const final;

protected:
	virtual FString Build() const = 0;

private:
	/** Words are never replaced, since somebody may be reading them: newer ones are put in front. */
	struct FVersion
	{
		FString Words;
		uint32 Revision;
		FVersion* Older;
	};
	mutable TAtomic<FVersion*> Newest{nullptr};
};

class FTextTableEntry final : public FTextBuilt
{
public:
	/** Texts that were received or loaded keep to registered tables: they must not make this machine open files. */
	FTextTableEntry() = default;
	FTextTableEntry(const FName& tableId, const FString& key, EStringTableLoadingPolicy policy)
		: TableId(tableId), Key(key), Policy(policy)
	{
	}

	ETextSource GetSource() const override { return ETextSource::TableEntry; }
	FString GetSourceReference() const override;
	bool IsIdentical(const FTextData& other) const override;
	void Serialize(FArchive& archive) override;

protected:
	FString Build() const override;

private:
	FName TableId;
	FString Key;
	EStringTableLoadingPolicy Policy = EStringTableLoadingPolicy::Find;
};

/** A pattern with the arguments for its places. */
class FTextPattern final : public FTextBuilt
{
public:
	struct FArgument
	{
		/** Empty for one that is found by its place in the list. */
		FString Name;
		FText Value;
	};

	FTextPattern() = default;
	FTextPattern(const FText& pattern, TArray<FArgument> arguments) : Pattern(pattern), Arguments(MoveTemp(arguments)) {}

	ETextSource GetSource() const override { return ETextSource::Pattern; }
	FString BuildSourceString() const override;
	bool IsIdentical(const FTextData& other) const override;
	void Serialize(FArchive& archive) override;

protected:
	FString Build() const override;

private:
	/** Which argument a place of the pattern stands for, or INDEX_NONE. */
	int32 FindArgument(const FString& place) const;
	FString Fill(const FString& pattern, const TArray<FString>& words) const;

	FText Pattern;
	TArray<FArgument> Arguments;
};

/** A whole number, or one with a fraction, in the form of the current culture. */
class FTextNumber final : public FTextBuilt
{
public:
	explicit FTextNumber(ETextSource source) : Source(source) {}
	explicit FTextNumber(int64 number) : Whole(number), Source(ETextSource::Integer) {}
	explicit FTextNumber(double number) : Real(number), Source(ETextSource::Real) {}

	ETextSource GetSource() const override { return Source; }
	FString BuildSourceString() const override;
	bool IsIdentical(const FTextData& other) const override;
	void Serialize(FArchive& archive) override;

protected:
	FString Build() const override;

private:
	int64 Whole = 0;
	double Real = 0;
	ETextSource Source;
};
