export const TargetType = {
  SqsQueue: 'SqsQueue',
  SnsTopic: 'SnsTopic',
  LambdaFunction: 'LambdaFunction',
} as const;
export type TargetType = (typeof TargetType)[keyof typeof TargetType];

/** The name of the cloud service for each type of resource, as it appears in the resource's ARN. */
export const Resources: Readonly<Record<TargetType, string>> = {
  SqsQueue: 'sqs',
  SnsTopic: 'sns',
  LambdaFunction: 'lambda',
};

export interface ArnRequest {
  readonly region: string;
  readonly accountId: string;
  readonly type: TargetType;
  readonly resourceName: string;
}

/** Returns the ARN of a cloud resource: the unique name by which other services find the resource. */
export function getArn({ region, accountId, type, resourceName }: ArnRequest): string {
  if (!Object.hasOwn(Resources, type)) throw new Error('Not Implemented.');
  const name = type === TargetType.LambdaFunction ? `function:${resourceName}` : resourceName;
  return ['arn:aws', Resources[type], region, accountId, name].join(':');
}
