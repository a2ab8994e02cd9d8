/*
 * Adapts the SES client to `MailClient`, with one `SESClient` for all e-mails of an adapter.
 */
import { SendEmailCommand, SESClient } from '@aws-sdk/client-ses';
import type { MailClient } from './email-service';

export function sesMailClient(region: string): MailClient {
  const client = new SESClient({ region });
  const text = (Data: string) => ({ Charset: 'UTF-8', Data });
  return {
    // The address lists are copied because the command's type expects mutable arrays.
    send: (email) =>
      client.send(
        new SendEmailCommand({
          Source: email.source,
          Destination: { ToAddresses: [...email.to], CcAddresses: [...email.cc] },
          Message: { Subject: text(email.subject), Body: { Text: text(email.text) } },
        }),
      ),
  };
}
