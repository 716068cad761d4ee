export function FileReferenceLink({ spec }: { spec: string }) {
  return spec;
}
