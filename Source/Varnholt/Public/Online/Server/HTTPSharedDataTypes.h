#pragma once

#include "Containers/Map.h"
#include "Templates/SharedPointer.h"
#include "UObject/Class.h"
#include "HTTPSharedDataTypes.generated.h"

/** Body of an HTTP request or response. Names of attributes and headers are not case-sensitive. */
class VARNHOLT_API FQPRequestPayload : public TSharedFromThis<FQPRequestPayload>
{
public:
	FQPRequestPayload(
		const FString& contentType, TArray<uint8>&& payload, const TMap<FString, FString>& contentTypeAttributes = {});
	/** Stores the text as UTF-8. */
	FQPRequestPayload(const FString& contentType, const FString& text);
	virtual ~FQPRequestPayload() = default;

	virtual FString GetContentDisposition() const;
	/** For example `text/plain; charset=utf-8`. */
	FString GetContentTypeWithAttributes() const;

	const FString& GetContentType() const { return ContentType; }
	TMap<FString, FString> GetContentTypeAttributes() const { return ContentTypeAttributes; }
	/** Returns an empty string if the attribute does not exist. */
	FString GetContentAttribute(const FString& name) const { return ContentTypeAttributes.FindRef(name); }
	void SetContentAttribute(const FString& name, const FString& value) { ContentTypeAttributes.Add(name, value); }
	FString GetContentCharset() const { return GetContentAttribute(TEXT("charset")); }
	void SetContentCharset(const FString& charset) { SetContentAttribute(TEXT("charset"), charset); }

	const TArray<uint8>& GetPayload() const { return Payload; }
	TArray<uint8>& GetPayloadMutable() { return Payload; }
	int32 GetContentLength() const { return Payload.Num(); }
	/** Returns an empty string if the payload cannot be decoded. */
	FString GetPayloadAsString() const;

	/** Name of the file that is sent. Empty if the payload is not a file. */
	const FString& GetAttachmentFilename() const { return AttachmentFilename; }
	void SetAttachmentFilename(const FString& filename) { AttachmentFilename = filename; }

protected:
	FString ContentType;
	TMap<FString, FString> ContentTypeAttributes;
	TArray<uint8> Payload;
	FString AttachmentFilename;
};

/** One part of a multipart form. */
class VARNHOLT_API FQPRequestBodyPart : public FQPRequestPayload
{
public:
	using FQPRequestPayload::FQPRequestPayload;

	FString GetContentDisposition() const override;

	const FString& GetFormFieldName() const { return FormFieldName; }
	void SetFormFieldName(const FString& name) { FormFieldName = name; }

	/** Adds a value. Returns false if name or value contains a line break, which would start another header. */
	bool SetBodyHeader(const FString& name, const FString& value);
	/** Adds these headers. Existing headers with the same names are replaced. */
	void AppendBodyHeaders(const TMap<FString, TArray<FString>>& headers);
	TArray<FString> GetBodyPartHeader(const FString& name) const { return BodyPartHeaders.FindRef(name); }
	const TMap<FString, TArray<FString>>& GetBodyPartHeaders() const { return BodyPartHeaders; }

private:
	FString FormFieldName;
	TMap<FString, TArray<FString>> BodyPartHeaders;
};

/** Lets reflected functions have a form part as a parameter. Must not be dereferenced while empty. */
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

/** Wrapper with which reflected functions can return a file. */
USTRUCT()
struct VARNHOLT_API FQPFileResponseWrapper
{
	GENERATED_BODY()

	TSharedPtr<FQPRequestPayload> FileData;
};
