"""What art/build is made of: svg (drawings), draw (pictures), sheet (sheets), puppet (animation), table (*.sheet)."""
