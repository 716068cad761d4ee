/**
 * Makes the browser copy formulas as they were written: it replaces each with its source until the next paint, when the
 * browser has copied. A typeset formula would be copied with every letter twice, each on a line of its own.
 */
export function copyFormulasAsWritten() {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  for (const formula of document.querySelectorAll('.katex')) {
    const source = formula.querySelector('annotation')?.textContent;
    if (!source || !selection.containsNode(formula, true)) continue;
    const range = selection.getRangeAt(0);
    if (formula.contains(range.startContainer)) range.setStartBefore(formula);
    if (formula.contains(range.endContainer)) range.setEndAfter(formula);

    const drawn = [...formula.children] as HTMLElement[];
    const fence = formula.parentElement?.className === 'katex-display' ? '$$' : '$';
    const written = new Text(fence + source + fence);
    for (const part of drawn) part.hidden = true;
    formula.append(written);
    requestAnimationFrame(() => {
      written.remove();
      for (const part of drawn) part.hidden = false;
    });
  }
}
