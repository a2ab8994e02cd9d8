/** In `npm run dev`, Angular's development server serves the app and forwards these paths to the local back end. */
const target = process.env.BACK_END ?? 'http://localhost:4301';

export default ['/api', '/cloud', '/files', '/platform', '/pictures', '/printers'].map((context) => ({
  context: [context],
  target,
}));
