export interface SlackChannel {
  readonly name: string;
  /** An HTTPS address that receives the topic's messages. */
  readonly subscriptionEndpoint: string;
}

export interface SlackServiceOptions {
  readonly channels: readonly SlackChannel[];
  /** Name of the deployment; "local" and "test" send nothing. */
  readonly environment: string;
}

/** Topics are known by the resource name that creating them answers; that is repeatable. */
export interface TopicClient {
  createTopic(name: string): Promise<string | undefined>;
  /** Endpoints that get a topic's messages. */
  listSubscriptions(topic: string): Promise<readonly string[]>;
  subscribe(topic: string, protocol: 'HTTPS', endpoint: string): Promise<unknown>;
  publish(topic: string, message: string): Promise<unknown>;
}

/** Writes to chat channels, each behind a topic of its own. A failure is logged and stops nothing. */
export class SlackService {
  private readonly topics = new Map<string, string>();

  constructor(
    private readonly options: SlackServiceOptions,
    /** The cloud's own when missing, loaded when it is needed. */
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

/** JSON text of an error, which by itself would be "{}". */
function errorText(error: unknown): string {
  return JSON.stringify(error instanceof Error ? { name: error.name, message: error.message } : error);
}
