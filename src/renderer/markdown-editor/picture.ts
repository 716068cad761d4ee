import { Node } from '@tiptap/core';
import { drawInlineSvg, isInlineSvg } from '../drawing/draw-svg';
import { imageStoreFor } from '../markdown/images/remote-images';

interface PictureOptions {
  /** Returns a picture of another site as a data URL: the page itself loads nothing from there. */
  getImage(url: string): Promise<string | null>;
}

export const Picture = Node.create<PictureOptions>({
  name: 'image',
  group: 'inline',
  inline: true,
  draggable: true,
  addOptions: () => ({ getImage: async () => null }),
  addAttributes: () => ({ src: { default: '' }, alt: { default: null }, title: { default: null } }),
  parseHTML: () => [{ tag: 'img[src]' }],
  renderHTML: ({ HTMLAttributes }) => ['img', HTMLAttributes],

  addNodeView() {
    const images = imageStoreFor(this.options.getImage);
    return ({ node }) => {
      const { src, alt, title } = node.attrs;
      const dom = document.createElement('span');
      // The picture's name shows until the picture is loaded, and also if it can't be loaded.
      dom.className = 'picture-name';
      dom.textContent = alt || src;
      if (title) dom.title = title;

      const show = (data: string | null) => {
        if (!data) return;
        const image = document.createElement('img');
        image.src = data;
        image.alt = alt ?? '';
        dom.className = 'picture';
        dom.replaceChildren(image);
      };
      if (isInlineSvg(src)) drawInlineSvg(src).then(show, console.warn);
      else if (src.startsWith('data:image/')) show(src);
      else if (images.isKnown(src)) show(images.peek(src));
      else if (src.startsWith('https://')) void images.resolve(src).then(show);
      return { dom, ignoreMutation: () => true };
    };
  },
});
