/*
 * Records the binary messages that arrive for one view, makes a burst of 500 out of them and shows
 * it in two ways, seven times in turns. One way feeds the burst to the socket's inbox and waits
 * until each tile is reported as processed. The other decodes the same images and draws them
 * straight onto the same canvas. Medians of both go into one row.
 */
import { median, openDocument, type Benchmark } from './benchmark';

const runs = 7;
const tileCount = 500;

/** Gives the page a burst of tiles as they come from the core, and beside that decodes and draws the same images. */
export const tiles: Benchmark = async ({ browser, longDocumentAddress }) => {
  const page = await openDocument(browser, longDocumentAddress, { viewport: { width: 1920, height: 1080 } });
  const durationsMs = await page.evaluate(
    async ({ runs, tileCount }) => {
      const map = mivo.Map.THIS!;
      const socket = app.socket!;
      const painter = map.painter!;
      const container = painter.sections;
      container.testing = false;

      // Those of a view full of text, again and again.
      const frames: ArrayBuffer[] = [];
      const transport = socket.transport!;
      const { onmessage } = transport;
      // The handler is wrapped before the zoom, since that is what brings the tiles. Each message
      // still reaches the original, or the view would never fill.
      Object.assign(transport, {
        onmessage: (event: MessageEvent) => {
          if (event.data instanceof ArrayBuffer) frames.push(event.data);
          onmessage!.call(transport, event);
        },
      });
      map.setZoom(15);
      while (!painter.tilesSection!.haveAllTilesInView()) await new Promise(requestAnimationFrame);
      Object.assign(transport, { onmessage });
      // Starts over when the recorded ones run out: with 40 of them, tile 40 is the first again.
      const burst = Array.from({ length: tileCount }, (_, i) => frames[i % frames.length]!);
      const images = burst.map((frame) => {
        const bytes = new Uint8Array(frame);
        // A line of text ends at the first line feed, byte 10, and the image follows. `subarray`
        // gives a view of the same memory, so nothing is copied.
        return bytes.subarray(bytes.indexOf(10) + 1);
      });

      const context = container.getContext();
      const kinds = [
        () =>
          new Promise<void>((resolve) => {
            let waitingCount = tileCount;
            const { sendMessage } = socket;
            // In place before the first tile goes in, so that no report is missed. The 500th puts
            // the original function back and ends the wait.
            socket.sendMessage = (message) => {
              sendMessage.call(socket, message);
              if (String(message).startsWith('tileprocessed')) waitingCount -= 1;
              if (waitingCount > 0) return;
              socket.sendMessage = sendMessage;
              resolve();
            };
            for (const data of burst) socket.inbox.receive(data);
          }),
        async () => {
          context.resetTransform();
          // `map` starts all decodings before the first is awaited, so they can overlap, while the
          // drawing keeps its order.
          for (const [i, image] of images.map((png) => createImageBitmap(new Blob([png]))).entries()) {
            const bitmap = await image;
            // Eight columns and five rows: image 13 lands at 1280, 256, and image 40 covers the
            // first again.
            context.drawImage(bitmap, 256 * (i % 8), 256 * (Math.floor(i / 8) % 5));
            bitmap.close();
          }
        },
      ];
      const durationsMs: [ours: number[], bare: number[]] = [[], []];
      for (let run = 0; run < runs; run += 1)
        for (const [i, show] of kinds.entries()) {
          const beginMs = performance.now();
          await show();
          // Both are seen with the next display frame. Only reading a pixel back makes the browser really draw.
          await new Promise(requestAnimationFrame);
          context.getImageData(0, 0, 1, 1);
          durationsMs[i]!.push(performance.now() - beginMs);
        }
      return durationsMs;
    },
    { runs, tileCount },
  );
  await page.close();

  const [ours, bare] = durationsMs.map(median);
  return [
    {
      name: `${tileCount} tiles received, decoded and painted`,
      value: ours!,
      unit: 'ms',
      besides: { name: 'decoding and drawing the same images alone', value: bare! },
      mostTimes: 1.3,
    },
  ];
};
