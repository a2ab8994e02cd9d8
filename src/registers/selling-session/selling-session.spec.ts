import { expect, it } from 'vitest';
import { nextSession, type SellingSession, type RegisterEvent } from './selling-session';

const sessions = ['no register', 'unknown', 'ours', 'elsewhere'] as const satisfies SellingSession[];

// prettier-ignore
it.each<[RegisterEvent, ...after: SellingSession[]]>([
  // Each row lists an event, followed by the new state for each of four old states. The old states are, in this order:
  // "no register", "unknown", "ours" (this device is using the register) and "elsewhere" (another device is using it).
  ['register taken',            'unknown',     'unknown',     'unknown',     'unknown'],
  ['register left',             'no register', 'no register', 'no register', 'no register'],
  ['yes',                       'no register', 'ours',        'ours',        'ours'],
  ['no',                        'no register', 'elsewhere',   'elsewhere',   'elsewhere'],
  ['no answer',                 'no register', 'unknown',     'ours',        'elsewhere'],
  ['taken without an answer',   'no register', 'unknown',     'unknown',     'unknown'],
  ['announced elsewhere',       'no register', 'elsewhere',   'elsewhere',   'elsewhere'],
])('keeps track of which device is selling on the register after the event: %s', (news, ...after) => {
  expect(sessions.map((before) => nextSession(before, news))).toEqual(after);
});
