/** While the app is built anew at every change, everything else still comes from the local back end. */
const target = process.env.BACK_END ?? 'http://localhost:4301';

export default ['/api', '/cloud', '/files', '/platform', '/pictures', '/printers'].map((context) => ({
  context: [context],
  target,
}));
