/** One step of a print job, such as printing a picture or cutting the paper. */
export type Print =
  | { readonly type: 'picture'; readonly width: number; readonly height: number; readonly dots: Uint8Array }
  | { readonly type: 'text'; readonly text: string }
  | { readonly type: 'feed'; readonly lines: number }
  | { readonly type: 'cut' };

const ESC = 0x1b;
const GS = 0x1d;
const LINE_FEED = 0x0a;
/** The maximum height of a picture in dots. Small printers can't store taller pictures. */
const TALLEST_PICTURE = 2_303;
/**
 * The commands that only change a printer setting, which `readJob` skips. Each key is the second byte of a command, and
 * each value is the length of the command in bytes.
 */
const settings: Record<number, number> = { 0x40: 2, 0x61: 3, 0x2d: 3, 0x45: 3, 0x4d: 3 };

/**
 * Parses the commands of a print job. Throws an error if a command is unknown, because a real printer would print such
 * a command as random characters.
 */
export function readJob(job: Uint8Array): readonly Print[] {
  const prints: Print[] = [];
  for (let at = 0; at < job.length;) {
    const [first = 0, second = 0] = job.subarray(at);
    if (first === ESC && settings[second] !== undefined) {
      at += settings[second];
    } else if (first === GS && second === 0x56) {
      prints.push({ type: 'cut' });
      at += 3;
    } else if (first === GS && second === 0x76) {
      const [rowLow = 0, rowHigh = 0, low = 0, high = 0] = job.subarray(at + 4, at + 8);
      const [rowBytes, height] = [rowLow + 256 * rowHigh, low + 256 * high];
      const dots = job.slice(at + 8, at + 8 + rowBytes * height);
      if (dots.length < rowBytes * height) throw new Error('The print job ends in the middle of a picture.');
      if (height > TALLEST_PICTURE) throw new Error('The picture is too tall for a small printer.');
      const above = prints.at(-1);
      if (above?.type === 'picture' && above.width === rowBytes * 8) {
        const whole = Buffer.concat([above.dots, dots]);
        prints[prints.length - 1] = { ...above, height: above.height + height, dots: whole };
      } else {
        prints.push({ type: 'picture', width: rowBytes * 8, height, dots });
      }
      at += 8 + dots.length;
    } else if (first === LINE_FEED) {
      const last = prints.at(-1);
      if (last?.type === 'feed') prints[prints.length - 1] = { type: 'feed', lines: last.lines + 1 };
      else prints.push({ type: 'feed', lines: 1 });
      at += 1;
    } else if (first >= 0x20) {
      const rest = job.subarray(at);
      const end = rest.findIndex((byte) => byte < 0x20);
      const text = end < 0 ? rest : rest.subarray(0, end);
      prints.push({ type: 'text', text: new TextDecoder().decode(text) });
      at += text.length;
    } else {
      throw new Error(`The print job has an unknown command at byte ${at}: ${first} ${second}.`);
    }
  }
  return prints;
}
