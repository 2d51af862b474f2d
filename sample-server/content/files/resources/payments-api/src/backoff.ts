/** 对外调用的重试间隔：加倍、带抖动，总时长有上限。 */
export interface Backoff {
  firstMs: number;
  totalMs: number;
}

const JITTER = 0.2;

export function* delays({ firstMs, totalMs }: Backoff) {
  let spent = 0;
  // CALLBACK gives six waits, from bases of 400 to 12,800 ms; a seventh of 25,600 would pass the
  // limit of 30,000.
  for (let next = firstMs; spent + next <= totalMs; next *= 2) {
    // Jitter only lengthens a wait: 400 becomes 400 to 480.
    const wait = next * (1 + JITTER * Math.random());
    spent += wait;
    yield Math.round(wait);
  }
}

// 4xx 说明请求本身有问题，重试不会改变结果。
export const worthRetrying = (status: number) => status >= 500 || status === 429;

export const CALLBACK: Backoff = { firstMs: 400, totalMs: 30_000 };
