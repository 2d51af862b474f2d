const HOUR_MS = 3_600_000;

export const hoursBefore = (now: Date, hours: number) => new Date(now.getTime() - hours * HOUR_MS);

const FORMS: Record<string, (now: Date, count: number) => string> = {
  day: (now, days) =>
    hoursBefore(now, 24 * days)
      .toISOString()
      .slice(0, 10),
  seconds: (now, hours) => String(Math.floor(hoursBefore(now, hours).getTime() / 1000)),
  mail: (now, hours) => hoursBefore(now, hours).toUTCString().replace('GMT', '+0000'),
};

/** `{{day 3}}` is the date three days ago, `{{seconds 5}}` and `{{mail 5}}` are moments five hours ago. */
export const fillDates = (text: string, now: Date) =>
  text.replace(/\{\{(day|seconds|mail) (\d+)\}\}/g, (_, form: string, count: string) =>
    FORMS[form]!(now, Number(count)),
  );
