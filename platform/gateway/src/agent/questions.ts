/*
 * Scenarios that ask a person something, wait for the answer and then repeat it in a sentence.
 * They share the question constants, so a changed question shows up in several of them.
 */
import { people } from '../resources/people';
import type { Question } from '../resources/prompts';
import type { Scenario } from './conversation';

/**
 * Sets a missing description to null, so the key is there in each option.
 */
const option = (label: string, description: string | null = null) => ({ label, description });

const colour: Question = {
  question: 'Which colour should the start page have?',
  header: 'Colour',
  freetext: false,
  options: [option('Blue', 'As it is now'), option('Green', 'As the logo'), option('Let me surprise you')],
  multi_select: false,
};

const languages: Question = {
  question: 'In which languages should it appear?',
  header: 'Languages',
  freetext: true,
  options: [option('English'), option('German'), option('French')],
  multi_select: true,
};

const greeting: Question = {
  question: 'How should it greet people?',
  header: null,
  freetext: true,
  options: null,
  multi_select: false,
};

export const oneQuestion: Scenario = async (conversation) => {
  const { text } = await conversation.ask([colour], 'One thing I need to know first.');
  // An empty text counts as no answer, while "Blue" leads to "Blue it is.".
  await conversation.say(text ? `${text} it is.` : 'Then I choose.');
};

export const openQuestion: Scenario = async (conversation) => {
  const { text } = await conversation.ask([greeting], 'One thing I need to know first.');
  await conversation.say(`I greet with “${text}”.`);
};

export const severalQuestions: Scenario = async (conversation) => {
  const { text } = await conversation.ask([colour, languages, greeting], 'Three things I need to know first.');
  // With the "m" flag, "^" matches at the start of each line, so an answer of several lines is
  // quoted as a whole and not just its first line.
  await conversation.say(`I put it together like this:\n\n${text.replace(/^/gm, '> ')}`);
};

/** Asks the other person who can sign in here, and waits for the answer. "colleague questions" asks three questions. */
export const questionToColleague: Scenario = async (conversation) => {
  // Takes the first person who isn't the thread's own user.
  const colleague = people.find(({ id }) => id !== conversation.place.userId);
  const questions = conversation.order === 'questions' ? [colour, languages, greeting] : [greeting];
  const { text } = await conversation.ask(questions, `${colleague?.name} knows that better.`, colleague);
  await conversation.say(text ? `${colleague?.name} says: ${text}` : 'Then I do without.');
};
