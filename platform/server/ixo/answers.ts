// What he answers in each task, from the words alone.
import { HISTORY_LENGTH, type IxoCommandReply, type IxoTurn } from '#ixo/rules/records.ts';
import { contactAnswer } from './contacts.ts';
import { guideAnswer, languageIn } from './guide.ts';
import { letterAnswer } from './letters.ts';
import { chatAnswer, composeAnswer, type Task, taskAnswer } from './tasks.ts';

interface Question extends Task {
  mode: string;
  area: string;
  names: readonly string[];
  pageContext: { subject: string; bodyHtml: string; body: string };
}

export function answerTo(question: Question): IxoCommandReply {
  const answer = answerIn(question);
  return question.names.length > 0 ? { language: languageIn(question), ...answer } : answer;
}

function answerIn({ mode, pageContext, ...question }: Question): IxoCommandReply {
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
