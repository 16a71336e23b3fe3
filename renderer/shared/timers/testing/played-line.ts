import type { ApiReply, ApiRequest } from '@common/requests/records';
import { jsonReply } from '@shared/testing/records';
import type { Random } from './random';
import { trace } from './trace';

interface PlayedLineOptions {
  random: Random;
  /** The longest that anything takes one way. */
  slowestMs: number;
  serve: (request: ApiRequest) => ApiReply;
}

/** What becomes of some changes while the line is bad. */
const TROUBLES = ['refused', 'lost', 'unanswered'] as const;
const ONE_IN = 10;

const NO_ANSWER: ApiReply = {
  ...jsonReply(null, 0),
  error: 'The connection broke',
  maybeSaved: true,
  notSent: false,
};

/** The way to the service and back, on the played clock. */
export function createPlayedLine({ random, slowestMs, serve }: PlayedLineOptions) {
  const onTheirWay = new Set<() => void>();
  const line = {
    isBad: false,

    /** Ends when something has come through. */
    pass: () => new Promise<void>((resolve) => setTimeout(resolve, random(slowestMs))),

    async send(request: ApiRequest): Promise<ApiReply> {
      const { method = 'GET', url } = request;
      const isChange = method !== 'GET';
      const tell = (what: string) => isChange && trace(`  ${what}: ${method} ${url}`);
      let reply = NO_ANSWER;
      const arrive = (): void => {
        onTheirWay.delete(arrive);
        tell('arrives');
        reply = serve(request);
      };
      onTheirWay.add(arrive);
      await line.pass();
      const trouble = line.isBad && isChange ? TROUBLES[random(ONE_IN)] : undefined;
      if (trouble === 'refused' || trouble === 'lost') onTheirWay.delete(arrive);
      else arrive();
      await line.pass();
      tell(trouble ?? 'answered');
      if (trouble === 'refused') return jsonReply(null, 503);
      return trouble ? NO_ANSWER : reply;
    },

    /** Whoever sent it hears no answer any more. */
    letAllArrive(): void {
      for (const arrive of onTheirWay) arrive();
    },
  };
  return line;
}
