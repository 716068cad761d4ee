/** A picture as large as its place allows. */
export const ImageViewer = ({ src, alt }: { src: string; alt: string }) => (
  <div className="flex h-full items-center justify-center p-4">
    <img src={src} alt={alt} className="max-h-full max-w-full object-contain" />
  </div>
);
