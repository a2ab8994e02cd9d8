export interface EmailOptions {
  readonly sourceEmail: string;
  /** The region of the cloud's mail service, such as "me-south-1". */
  readonly region: string;
}

export interface Email {
  readonly source: string;
  readonly to: readonly string[];
  readonly cc: readonly string[];
  readonly subject: string;
  readonly text: string;
}

export interface MailClient {
  send(email: Email): Promise<unknown>;
}

/** Sends e-mails. An error is logged and not thrown, so that a failed e-mail doesn't stop the work of the caller. */
export class EmailService {
  constructor(
    private readonly options: EmailOptions,
    /**
     * The client that sends the e-mails. If it is missing, the client of the cloud's mail service is loaded when the
     * first e-mail is sent.
     */
    private client?: MailClient,
  ) {}

  async sendEmail(
    toAddresses: readonly string[],
    body: string,
    subject: string,
    ccAddresses: readonly string[] = [],
  ): Promise<unknown> {
    try {
      this.client ??= (await import('./ses-mail-client')).sesMailClient(this.options.region);
      const source = this.options.sourceEmail;
      return await this.client.send({ source, to: toAddresses, cc: ccAddresses, subject, text: body });
    } catch (error) {
      console.error('Email Service: Error : ', error);
      return undefined;
    }
  }
}
