import { Line } from '../gallery/line';
import { WorkingIndicator } from './working-indicator';

export const title = 'What the agent is doing';

export default function WorkingIndicatorSamples() {
  return (
    <>
      <Line label="waits for the model">
        <WorkingIndicator state={{ type: 'awaiting_api_response' }} isInView />
      </Line>
      <Line label="thinks">
        <WorkingIndicator state={{ type: 'inferencing', tokens: 1234 }} isInView />
      </Line>
      <Line label="uses tools">
        <WorkingIndicator state={{ type: 'running_tool_calls' }} isInView />
      </Line>
    </>
  );
}
