interface PageHeaderProps {
  title: string;
  subtitle: string;
  /** The space below the header. */
  gap?: string;
}

export const PageHeader = ({ title, subtitle, gap = '2.5rem' }: PageHeaderProps) => (
  <header style={{ paddingBottom: gap }}>
    <h1 className="text-title text-highlight font-medium">{title}</h1>
    <p className="text-large text-muted pt-1 text-pretty">{subtitle}</p>
  </header>
);
