export const TargetType = {
  SqsQueue: 'SqsQueue',
  SnsTopic: 'SnsTopic',
  LambdaFunction: 'LambdaFunction',
} as const;
export type TargetType = (typeof TargetType)[keyof typeof TargetType];

/** The word for each kind of resource in its name. */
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

/** The cloud's full name of a resource. */
export function getArn({ region, accountId, type, resourceName }: ArnRequest): string {
  if (!Object.hasOwn(Resources, type)) throw new Error('Not Implemented.');
  const name = type === TargetType.LambdaFunction ? `function:${resourceName}` : resourceName;
  return ['arn:aws', Resources[type], region, accountId, name].join(':');
}
