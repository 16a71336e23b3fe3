import type { WebSocket } from 'ws';
import { observeDesktop, runControl } from '../controls';
import { choose, pointerPlace } from './pointer-place';
import type { ClientMessage, ServerMessage } from './protocol';
import { PictureStream } from './picture-stream';

/** Serves one connected driver or view until it leaves. */
export function serveClient(socket: WebSocket): void {
  const streams = new Map<number, PictureStream>();
  const send = (message: ServerMessage): void => {
    if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
  };
  const answer = async (id: number, work: () => Promise<unknown>): Promise<void> => {
    try {
      send({ type: 'result', id, result: (await work()) ?? null });
    } catch (error) {
      send({ type: 'error', id, message: error instanceof Error ? error.message : String(error) });
    }
  };
  const stopObserving = observeDesktop((change) => send({ type: 'change', change }));

  socket.on('message', (data) => {
    const message = JSON.parse(String(data)) as ClientMessage;
    switch (message.type) {
      case 'run':
        void answer(message.id, () => runControl(message.control, message.args));
        break;
      case 'probe':
        void answer(message.id, () => pointerPlace(message.place));
        break;
      case 'choose':
        void answer(message.id, () => choose(message.place, message.choice));
        break;
      case 'watch':
        streams.get(message.stream)?.close();
        streams.set(message.stream, new PictureStream(message, socket));
        break;
      case 'unwatch':
        streams.get(message.stream)?.close();
        streams.delete(message.stream);
        break;
      case 'drawn':
        streams.get(message.stream)?.acknowledge(message.frame);
        break;
    }
  });
  socket.on('close', () => {
    stopObserving();
    for (const stream of streams.values()) stream.close();
  });
  socket.on('error', () => socket.terminate());
}
