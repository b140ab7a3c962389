#pragma once

#include "Internationalization/Text.h"
#include "Templates/Atomic.h"

class FArchive;

/** Kind of data from which a text gets its string. The values are saved and sent over the network. */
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

/** Source of a text's string. Shared by all copies of the text, so it never changes after it was assigned. */
class FTextData
{
public:
	FTextData() = default;
	FTextData(const FTextData&) = delete;
	FTextData& operator=(const FTextData&) = delete;
	virtual ~FTextData() = default;

	virtual ETextSource GetSource() const = 0;
	/** Returns the displayed string, which is valid as long as this object lives. */
	virtual const FString& GetDisplayString() const = 0;
	virtual FString BuildSourceString() const { return GetDisplayString(); }
	virtual FString GetSourceReference() const { return FString(); }
	/** Returns true if both texts have the same string in every language. `other` must have the same kind of source. */
	virtual bool IsIdentical(const FTextData& other) const = 0;
	/** Writes the members to the archive. If the archive is loading, reads them into this object, which was just created. */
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

/** String that is the same in every language. */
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

/** Literal in the code, with the key for its translations. */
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

/** Base class of texts that build their string when it is read. */
class FTextBuilt : public FTextData
{
public:
	~FTextBuilt() override;
	const FString& GetDisplayString() const final;

protected:
	virtual FString Build() const = 0;

private:
	/** One version of the built string. Old versions are kept, because other threads may still read them. */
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
	/** Creates an entry that Serialize fills in. The policy is Find, so that received texts cannot open table files. */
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

/** A pattern with placeholders, and the arguments that replace them. */
class FTextPattern final : public FTextBuilt
{
public:
	struct FArgument
	{
		/** Name of the argument. Empty if placeholders refer to the argument by its index. */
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
	/** Returns the index of the argument for a placeholder, or INDEX_NONE. */
	int32 FindArgument(const FString& place) const;
	FString Fill(const FString& pattern, const TArray<FString>& words) const;

	FText Pattern;
	TArray<FArgument> Arguments;
};

/** Integer or floating-point number in the format of the current culture. */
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
