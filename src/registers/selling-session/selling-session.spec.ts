import { expect, it } from 'vitest';
import { nextSession, type SellingSession, type RegisterEvent } from './selling-session';

const sessions = ['no register', 'unknown', 'ours', 'elsewhere'] as const satisfies SellingSession[];

// prettier-ignore
it.each<[RegisterEvent, ...after: SellingSession[]]>([
  // Each row begins with an event. The other four columns are the states after the event if the state before was "no
  // register", "unknown", "ours" (this device is selling on the register) or "elsewhere" (another device is selling on
  // the register).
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
