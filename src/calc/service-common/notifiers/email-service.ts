export interface EmailOptions {
  /** The sender's address. */
  readonly sourceEmail: string;
  /** Of the cloud's mail service. */
  readonly region: string;
}

/** One plain-text message. */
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

/** Sends e-mails; one that fails is logged and stops nothing. */
export class EmailService {
  constructor(
    private readonly options: EmailOptions,
    /** The cloud's own when missing, loaded with the first message. */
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
