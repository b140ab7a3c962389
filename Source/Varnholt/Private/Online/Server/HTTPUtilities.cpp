#include "Online/Server/HTTPUtilities.h"

#include "Containers/StringConv.h"
#include "Dom/JsonObject.h"
#include "Misc/Char.h"
#include "Misc/Parse.h"

#include <unicode/ucnv.h>

// Responses

FQPServerErrorResponse FQPServerErrorResponse::ClientOk(EHttpResponseCodes::Type responseCode)
{
	return FQPServerErrorResponse(int32(responseCode));
}

FQPServerErrorResponse FQPServerErrorResponse::Ok(TOptional<EHttpServerResponseCodes> responseCode)
{
	return FQPServerErrorResponse(int32(responseCode.Get(EHttpServerResponseCodes::Ok)));
}

FQPServerErrorResponse FQPServerErrorResponse::ClientError(
	const FString& errorCode, const FString& errorMessage, EHttpResponseCodes::Type responseCode)
{
	FQPServerErrorResponse response{int32(responseCode)};
	response.ErrorCode = errorCode;
	response.ErrorMessage = errorMessage;
	return response;
}

FQPServerErrorResponse FQPServerErrorResponse::Error(
	const FString& errorCode, const FString& errorMessage, TOptional<EHttpServerResponseCodes> responseCode)
{
	const EHttpServerResponseCodes code = responseCode.Get(EHttpServerResponseCodes::Ok);
	return ClientError(errorCode, errorMessage, EHttpResponseCodes::Type(code));
}

FQPServerErrorResponse HTTPUtilities::CreateMissingParametersResponse(const TArray<FString>& missingParameters,
	const TMap<FString, FString>& invalidParameters, const TArray<FString>& additionalErrors)
{
	TArray<FString> invalid;
	const TSharedRef<FJsonObject> reasons = MakeShared<FJsonObject>();
	for (const TPair<FString, FString>& parameter : invalidParameters)
	{
		invalid.Add(FString::Printf(TEXT("%s: %s"), *parameter.Key, *parameter.Value));
		reasons->SetStringField(parameter.Key, parameter.Value);
	}
	FJsonValue::FArray missing;
	for (const FString& name : missingParameters)
	{
		missing.Add(MakeShared<FJsonValueString>(name));
	}

	FQPServerErrorResponse response;
	response.ErrorCode = TEXT("missing_params");
	response.ErrorMessage = FString::Printf(
		TEXT("The Request is missing the Required Parameters needed to Execute the Function, or they are in the Invalid "
			 "Format.\nInvalid Parameters:\n%s\nMissing Parameters:\n%s\nAdditional Errors:\n%s"),
		*FString::Join(invalid, TEXT("\n")), *FString::Join(missingParameters, TEXT("\n")),
		*FString::Join(additionalErrors, TEXT("\n")));
	response.ErrorData = MakeShared<FJsonObject>();
	response.ErrorData->SetArrayField(TEXT("missingParameters"), missing);
	response.ErrorData->SetObjectField(TEXT("invalidParameters"), reasons);
	return response;
}

// Text decoding

static bool DecodeWithConverter(const TArray<uint8>& payload, const FString& charset, FString& out_text)
{
	UErrorCode ICUStatus = U_ZERO_ERROR;
	UConverter* const converter = ucnv_open(TCHAR_TO_UTF8(*charset), &ICUStatus);
	if (U_FAILURE(ICUStatus))
	{
		return false;
	}
	const char* const bytes = reinterpret_cast<const char*>(payload.GetData());
	const int32 length = ucnv_toUChars(converter, nullptr, 0, bytes, payload.Num(), &ICUStatus);
	TArray<UChar> text;
	if (ICUStatus == U_BUFFER_OVERFLOW_ERROR)
	{
		ICUStatus = U_ZERO_ERROR;
		text.SetNumZeroed(length + 1);
		ucnv_toUChars(converter, text.GetData(), text.Num(), bytes, payload.Num(), &ICUStatus);
	}
	ucnv_close(converter);
	if (U_SUCCESS(ICUStatus))
	{
		out_text = FString(FStringView(reinterpret_cast<const TCHAR*>(text.GetData()), length));
	}
	return U_SUCCESS(ICUStatus);
}

bool HTTPUtilities::DecodeTextPayload(const TArray<uint8>& payload, FString charset, FString& out_text)
{
	if (charset.IsEmpty())
	{
		charset = TEXT("iso-8859-1");
	}
	if (charset == TEXT("us-ascii"))
	{
		out_text.Empty();
		for (const uint8 byte : payload)
		{
			out_text.AppendChar(TCHAR(byte));
		}
		return true;
	}
	if (charset == TEXT("utf-8"))
	{
		const int32 length = payload.Num() - (!payload.IsEmpty() && payload.Last() == 0);
		const FUTF8ToTCHAR text(reinterpret_cast<const ANSICHAR*>(payload.GetData()), length);
		out_text = FString(FStringView(text.Get(), text.Length()));
		return true;
	}
	if (charset == TEXT("UTF-16LE"))
	{
		out_text.Empty();
		for (int32 index = 0; index + 1 < payload.Num(); index += 2)
		{
			out_text.AppendChar(TCHAR(payload[index] | payload[index + 1] << 8));
		}
		return true;
	}
	return DecodeWithConverter(payload, charset, out_text);
}

/** Reads the next token, without the white space around it. */
static FString ReadToken(const TCHAR*& text)
{
	const auto skipSpace = [&text]
	{
		while (FChar::IsWhitespace(*text))
		{
			++text;
		}
	};
	skipSpace();
	FString token;
	int32 length = 0;
	if (*text == TEXT('"') && FParse::QuotedString(text, token, &length))
	{
		text += length;
	}
	else
	{
		for (; *text && *text != TEXT(';') && *text != TEXT('='); ++text)
		{
			if (!FChar::IsWhitespace(*text))
			{
				token.AppendChar(*text);
			}
		}
	}
	skipSpace();
	return token;
}

void HTTPUtilities::ParseHeaderValue(const FString& headerValue, FString& out_value, TMap<FString, FString>& out_attributes)
{
	if (headerValue.IsEmpty())
	{
		return;
	}
	const TCHAR* text = *headerValue;
	out_value = ReadToken(text);
	while (*text == TEXT(';'))
	{
		++text;
		const FString name = ReadToken(text);
		FString value;
		if (*text == TEXT('='))
		{
			++text;
			value = ReadToken(text);
		}
		out_attributes.Add(name, value);
	}
}
