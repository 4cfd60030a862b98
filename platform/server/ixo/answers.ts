// What he answers in each task, from the words alone.
import { HISTORY_LENGTH, type IxoCommandReply, type IxoTurn } from '#ixo/rules/records.ts';
import { contactAnswer } from './contacts.ts';
import { guideAnswer } from './guide.ts';
import { letterAnswer } from './letters.ts';
import { chatAnswer, composeAnswer, type Task, taskAnswer } from './tasks.ts';

interface Question extends Task {
  mode: string;
  area: string;
  pageContext: { subject: string; bodyHtml: string; body: string };
}

export function answerTo({ mode, pageContext, ...question }: Question): IxoCommandReply {
  const { message } = question;
  const history: readonly IxoTurn[] = question.history.slice(-HISTORY_LENGTH);
  switch (mode) {
    case 'guide':
      return guideAnswer({ ...question, history });
    case 'compose':
      return composeAnswer(message, pageContext);
    case 'team-message':
      return chatAnswer(message, pageContext);
    case 'letter':
      return letterAnswer(message, history);
    case 'contact':
      return contactAnswer(message, history);
    default:
      return taskAnswer({ ...question, history });
  }
}
