import { startBackEnd } from './back-end';

const { address } = await startBackEnd({
  port: Number(process.env.PORT ?? 4300),
  appFolder: process.env.APP ?? 'dist/local',
});
console.log(`The till and its back end: ${address}`);
