// Texts of connected services are markdown with HTML in it. Only these names count as tags: `Promise<User>` is a type,
// and `<https://…>` a link.

export const HTML_ELEMENTS =
  `a abbr acronym address applet area article aside audio b base bdi bdo big blockquote body br button canvas caption
  center cite code col colgroup data datalist dd del details dfn dialog dir div dl dt em embed fieldset figcaption figure
  font footer form frame frameset h[1-6] head header hgroup hr html i iframe img input ins kbd label legend li link main map
  mark marquee menu meta meter nav noframes noscript object ol optgroup option output p param picture pre progress q rp rt
  ruby s samp script search section select slot small source span strike strong style sub summary sup svg table tbody td
  template textarea tfoot th thead time title tr track tt u ul var video wbr`.replace(/\s+/g, '|');

/** Finds tags of these elements in linear time. Captures the slash of a closing tag, the name and the attributes. */
export const tagsOf = (names: string) => new RegExp(`<(/?)(${names})((?:[\\s/][^<>]*)?)>`, 'gi');
