import {
  CreateTopicCommand,
  paginateListSubscriptionsByTopic,
  PublishCommand,
  SNSClient,
  SubscribeCommand,
} from '@aws-sdk/client-sns';
import type { TopicClient } from './slack-service';

/**
 * Creates the client for the cloud's message topics. The client reads the region and the credentials from the server's
 * environment.
 */
export function snsTopicClient(): TopicClient {
  const client = new SNSClient();
  return {
    createTopic: async (Name) => (await client.send(new CreateTopicCommand({ Name }))).TopicArn,
    listSubscriptions: async (TopicArn) => {
      const endpoints: string[] = [];
      for await (const { Subscriptions } of paginateListSubscriptionsByTopic({ client }, { TopicArn })) {
        endpoints.push(...(Subscriptions ?? []).flatMap(({ Endpoint }) => Endpoint ?? []));
      }
      return endpoints;
    },
    subscribe: (TopicArn, Protocol, Endpoint) =>
      client.send(new SubscribeCommand({ TopicArn, Protocol, Endpoint })),
    publish: (TopicArn, Message) => client.send(new PublishCommand({ TopicArn, Message })),
  };
}
