export function Logo() {
  return (
    <svg width={20} height={20} viewBox="0 0 20 20" aria-hidden>
      <path
        d="M10 1a9 9 0 1 0 9 9 9 9 0 0 0-.6-3.200A4.500 4.500 0 0 1 13.200 1.600 9 9 0 0 0 10 1z"
        fill="var(--text)"
      />
      <circle cx="16.300" cy="3.700" r="2.700" fill="var(--accent)" />
      <path
        d="M6.500 9v2.600M10 7v6.600M13.500 8.800v3"
        stroke="var(--ground)"
        strokeWidth="1.800"
        strokeLinecap="round"
      />
    </svg>
  );
}
