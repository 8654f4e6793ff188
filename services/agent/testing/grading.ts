/** The ways in which a value may be written. */
function written(value: unknown): string[] {
  const text = String(value);
  const [, day, time] = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d)/.exec(text) ?? [];
  if (day) return [time === '00:00' ? day : `${day} ${time}`];
  const number = Number(value);
  if (value === null || !Number.isFinite(number)) return [text];
  const formatted = [0, 1, 2].map((digits) =>
    number.toLocaleString('en', { minimumFractionDigits: digits, maximumFractionDigits: digits })
  );
  return [text, String(number), ...formatted];
}

/** Whether a text has the value in it, and not merely some of its digits. */
export const holds = (text: string, value: unknown): boolean =>
  written(value).some((each) =>
    text
      .toLowerCase()
      .split(each.toLowerCase())
      .some((before, index, parts) => {
        const after = parts[index + 1];
        return after !== undefined && !/\d[.,]?$/.test(before) && !/^[.,]?\d/.test(after);
      })
  );

/** Whether it looked for something in vain, and says that it may have looked in the wrong place. */
export const isNone = (answer: string): boolean => /^(I found nothing|لم أجد شيئًا)/m.test(answer);

/** Whether the agent says that it doesn't understand, and tells no figure. */
export const isRefusal = (answer: string): boolean =>
  isNone(answer) ||
  (/^(I don't know what to do with|I don't understand|These amounts are in several|لا أعرف كيف أتعامل|لم أفهم|هذه المبالغ بعدة)/.test(
    answer
  ) &&
    !answer.includes('**'));
