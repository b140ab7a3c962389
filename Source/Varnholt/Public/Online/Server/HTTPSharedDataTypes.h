#pragma once

#include "Containers/Map.h"
#include "Templates/SharedPointer.h"
#include "UObject/Class.h"
#include "HTTPSharedDataTypes.generated.h"

/** The body of a request or of its answer. Names of attributes and headers ignore case. */
class VARNHOLT_API FQPRequestPayload : public TSharedFromThis<FQPRequestPayload>
{
public:
	FQPRequestPayload(
		const FString& contentType, TArray<uint8>&& payload, const TMap<FString, FString>& contentTypeAttributes = {});
	/** As UTF-8. */
	FQPRequestPayload(const FString& contentType, const FString& text);
	virtual ~FQPRequestPayload() = default;

	/** What the header of that name says. */
	virtual FString GetContentDisposition() const;
	/** `text/plain; charset=utf-8` */
	FString GetContentTypeWithAttributes() const;

	const FString& GetContentType() const { return ContentType; }
	TMap<FString, FString> GetContentTypeAttributes() const { return ContentTypeAttributes; }
	/** Empty when there is none. */
	FString GetContentAttribute(const FString& name) const { return ContentTypeAttributes.FindRef(name); }
	void SetContentAttribute(const FString& name, const FString& value) { ContentTypeAttributes.Add(name, value); }
	FString GetContentCharset() const { return GetContentAttribute(TEXT("charset")); }
	void SetContentCharset(const FString& charset) { SetContentAttribute(TEXT("charset"), charset); }

	const TArray<uint8>& GetPayload() const { return Payload; }
	TArray<uint8>& GetPayloadMutable() { return Payload; }
	int32 GetContentLength() const { return Payload.Num(); }
	/** Empty when it cannot be read. */
	FString GetPayloadAsString() const;

	/** Of a file that is sent; empty for anything else. */
	const FString& GetAttachmentFilename() const { return AttachmentFilename; }
	void SetAttachmentFilename(const FString& filename) { AttachmentFilename = filename; }

protected:
	FString ContentType;
	TMap<FString, FString> ContentTypeAttributes;
	TArray<uint8> Payload;
	FString AttachmentFilename;
};

/** One part of a form that has several. */
class VARNHOLT_API FQPRequestBodyPart : public FQPRequestPayload
{
public:
	using FQPRequestPayload::FQPRequestPayload;

	FString GetContentDisposition() const override;

	const FString& GetFormFieldName() const { return FormFieldName; }
	void SetFormFieldName(const FString& name) { FormFieldName = name; }

	/** One more value of that header. Without effect, and false, for one that would begin a header of its own. */
	bool SetBodyHeader(const FString& name, const FString& value);
	/** Each of these in place of the one of its name. */
	void AppendBodyHeaders(const TMap<FString, TArray<FString>>& headers);
	TArray<FString> GetBodyPartHeader(const FString& name) const { return BodyPartHeaders.FindRef(name); }
	const TMap<FString, TArray<FString>>& GetBodyPartHeaders() const { return BodyPartHeaders; }

private:
	FString FormFieldName;
	TMap<FString, TArray<FString>> BodyPartHeaders;
};

/** Carries a part of a form through reflected functions. Only one that holds something may be looked into. */
USTRUCT()
struct VARNHOLT_API FQPMultipartDataWrapper
{
	GENERATED_BODY()

	FQPRequestBodyPart& operator*() const
	{
		check(MultipartData.IsValid());
		return *MultipartData;
	}
	FQPRequestBodyPart* operator->() const { return &**this; }
	operator FQPRequestBodyPart*() const { return MultipartData.Get(); }

	TSharedPtr<FQPRequestBodyPart> MultipartData;
};

/** The same for a file that is the answer. */
USTRUCT()
struct VARNHOLT_API FQPFileResponseWrapper
{
	GENERATED_BODY()

	TSharedPtr<FQPRequestPayload> FileData;
};
