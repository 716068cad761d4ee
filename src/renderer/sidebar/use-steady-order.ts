import { useMemo, useState } from 'react';
import { useStore } from '../store/app-store';
import { selectIdInView, type WorkspaceRow } from '../store/sidebar/workspace-rows';

/**
 * Keeps the rows in their places while the pointer is on the list. Otherwise, a click could open a row that has just
 * moved under the pointer. New rows stand at the end until the pointer leaves, except for a workspace that the user has
 * just begun and has in view.
 */
export function useSteadyOrder(rows: readonly WorkspaceRow[]) {
  const [places, setPlaces] = useState<ReadonlyMap<string, number> | null>(null);
  const idInView = useStore(selectIdInView);
  const begun =
    places && rows.find(({ workspaceId, leadThreadId }) => [workspaceId, leadThreadId].includes(idInView ?? ''));
  if (places && begun && !places.has(begun.workspaceId)) setPlaces(placesOf(rows));

  const ordered = useMemo(() => {
    if (!places) return rows;
    const placeOf = ({ workspaceId }: WorkspaceRow) => places.get(workspaceId) ?? places.size;
    return rows.toSorted((a, b) => placeOf(a) - placeOf(b));
  }, [rows, places]);
  return {
    ordered,
    onPointerEnter: () => setPlaces(placesOf(rows)),
    onPointerLeave: () => setPlaces(null),
  };
}

const placesOf = (rows: readonly WorkspaceRow[]) => new Map(rows.map(({ workspaceId }, index) => [workspaceId, index]));
