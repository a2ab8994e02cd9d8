export interface SlackChannel {
  readonly name: string;
  /** The HTTPS URL that forwards messages to the chat channel. */
  readonly subscriptionEndpoint: string;
}

export interface SlackServiceOptions {
  readonly channels: readonly SlackChannel[];
  /** The name of the deployment. If it is "local" or "test", no messages are sent. */
  readonly environment: string;
}

/**
 * The client for the cloud's message topics. A topic forwards each message to all URLs that are subscribed to it.
 * `createTopic` returns the ID of the new topic or, if a topic with this name already exists, the ID of the existing
 * one. The other methods need this ID.
 */
export interface TopicClient {
  createTopic(name: string): Promise<string | undefined>;
  listSubscriptions(topic: string): Promise<readonly string[]>;
  subscribe(topic: string, protocol: 'HTTPS', endpoint: string): Promise<unknown>;
  publish(topic: string, message: string): Promise<unknown>;
}

/**
 * Sends messages to chat channels; each channel has its own message topic. An error is logged and not thrown, so that a
 * failed message doesn't stop the work of the caller.
 */
export class SlackService {
  private readonly topics = new Map<string, string>();

  constructor(
    private readonly options: SlackServiceOptions,
    /** The client for message topics. By default, `snsTopicClient` creates it when the first topic is needed. */
    private client?: TopicClient,
  ) {}

  async initialize(): Promise<void> {
    try {
      for (const channel of this.options.channels) await this.open(channel);
    } catch (error) {
      console.error('Error in Slack Service Init: ', errorText(error));
    }
  }

  async sendMessage(channelName: string, text: string): Promise<boolean> {
    const { environment } = this.options;
    if (environment === 'local' || environment === 'test') return true;
    try {
      const topic = this.topics.get(channelName);
      if (!topic) throw new Error(`SlackService: Topic not found for channel ${channelName}`);
      const client = await this.topicClient();
      return Boolean(await client.publish(topic, `Environment: ${environment}\n\n${text}`));
    } catch (error) {
      console.error('Error in Slack Service sendMessage: ', errorText(error));
      return false;
    }
  }

  getTopicName(channelName: string): string {
    return `${channelName}-${this.options.environment}`;
  }

  private async open({ name, subscriptionEndpoint }: SlackChannel): Promise<void> {
    const client = await this.topicClient();
    const topic = await client.createTopic(this.getTopicName(name));
    if (!topic) throw new Error('SlackService: Topic creation failed');
    this.topics.set(name, topic);
    const endpoints = await client.listSubscriptions(topic);
    if (!endpoints.includes(subscriptionEndpoint)) {
      await client.subscribe(topic, 'HTTPS', subscriptionEndpoint);
    }
  }

  private async topicClient(): Promise<TopicClient> {
    this.client ??= (await import('./sns-topic-client')).snsTopicClient();
    return this.client;
  }
}

/** Returns an error as a JSON string. `JSON.stringify` alone would turn an `Error` into "{}". */
function errorText(error: unknown): string {
  return JSON.stringify(error instanceof Error ? { name: error.name, message: error.message } : error);
}
