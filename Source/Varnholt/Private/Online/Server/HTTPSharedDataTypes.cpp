#include "Online/Server/HTTPSharedDataTypes.h"

#include "Containers/StringConv.h"
#include "Online/Server/HTTPUtilities.h"

/** Puts the text in quotes, and escapes special characters. */
static FString Quote(const FString& text)
{
	return TEXT("\"") + text.ReplaceCharWithEscapedChar() + TEXT("\"");
}

FQPRequestPayload::FQPRequestPayload(
	const FString& contentType, TArray<uint8>&& payload, const TMap<FString, FString>& contentTypeAttributes)
	: ContentType(contentType), ContentTypeAttributes(contentTypeAttributes), Payload(MoveTemp(payload))
{
}

FQPRequestPayload::FQPRequestPayload(const FString& contentType, const FString& text) : ContentType(contentType)
{
	const FTCHARToUTF8 bytes(*text);
	Payload.Append(reinterpret_cast<const uint8*>(bytes.Get()), bytes.Length());
	SetContentCharset(TEXT("utf-8"));
}

FString FQPRequestPayload::GetContentDisposition() const
{
	return AttachmentFilename.IsEmpty() ? FString(TEXT("inline")) : TEXT("attachment; filename=") + Quote(AttachmentFilename);
}

FString FQPRequestPayload::GetContentTypeWithAttributes() const
{
	TArray<FString> attributes;
	for (const TPair<FString, FString>& attribute : ContentTypeAttributes)
	{
		attributes.Add(
			attribute.Value.IsEmpty() ? attribute.Key : FString::Printf(TEXT("%s=%s"), *attribute.Key, *attribute.Value));
	}
	return attributes.IsEmpty() ? ContentType
								: FString::Printf(TEXT("%s; %s"), *ContentType, *FString::Join(attributes, TEXT("; ")));
}

FString FQPRequestPayload::GetPayloadAsString() const
{
	FString text;
	HTTPUtilities::DecodeTextPayload(Payload, GetContentCharset(), text);
	return text;
}

FString FQPRequestBodyPart::GetContentDisposition() const
{
	const FString field = TEXT("form-data; name=") + Quote(FormFieldName);
	return AttachmentFilename.IsEmpty() ? field : field + TEXT("; filename=") + Quote(AttachmentFilename);
}

static bool IsOneLine(const FString& text)
{
	return !text.Contains(TEXT("\r")) && !text.Contains(TEXT("\n"));
}

bool FQPRequestBodyPart::SetBodyHeader(const FString& name, const FString& value)
{
	const bool isSound = IsOneLine(name) && IsOneLine(value);
	if (isSound)
	{
		BodyPartHeaders.FindOrAdd(name).Add(value);
	}
	return isSound;
}

void FQPRequestBodyPart::AppendBodyHeaders(const TMap<FString, TArray<FString>>& headers)
{
	for (const TPair<FString, TArray<FString>>& header : headers)
	{
		BodyPartHeaders.Remove(header.Key);
		for (const FString& value : header.Value)
		{
			SetBodyHeader(header.Key, value);
		}
	}
}
